// Medians after a warm-up, and one printed line with a figure and its bar.

/** The median time of a call, in milliseconds. */
export function median_time(callable, rounds = 7) {
  callable();
  const times = Array.from({ length: rounds }, () => {
    const start = process.hrtime.bigint();
    callable();
    return Number(process.hrtime.bigint() - start) / 1e6;
  });
  return times.sort((a, b) => a - b)[rounds >> 1];
}

export function print_ratio(what, ratio, bar) {
  const verdict = ratio <= bar ? "" : "  (over)";
  console.log(`  ${what.padEnd(80)} ${ratio.toFixed(2).padStart(9)}  at most ${bar}${verdict}`);
}
