// Random choices for tests, which print the seed. TEST_SEED repeats a run.
export const seed = Number(process.env.TEST_SEED ?? Math.floor(Math.random() * 2 ** 32));
let state = seed >>> 0;

export function below(count) {
  state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
  return Math.floor((state / 2 ** 32) * count);
}

export const pick = (choices) => choices[below(choices.length)];
