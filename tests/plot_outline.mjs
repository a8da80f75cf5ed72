import saxes from "saxes";

/** The line of a plot: "n: " and five of its n points. Throws unless the picture is sound XML with one line. */
export function plot_outline(picture) {
  const lines = [];
  const parser = new saxes.SaxesParser({ xmlns: true });
  parser.on("error", (error) => { throw error; });
  parser.on("opentag", ({ local, uri, attributes }) => {
    if (uri !== "http://www.w3.org/2000/svg") throw new Error(`${local} belongs to "${uri}"`);
    if (local === "polyline") lines.push(attributes.points.value.split(" "));
  });
  parser.write(picture).close();
  if (lines.length !== 1) throw new Error(`${lines.length} lines`);
  const points = lines[0];
  const n = points.length;
  return `${n}: ${[0, n >> 2, n >> 1, (3 * n) >> 2, n - 1].map((index) => points[index]).join(" ")}`;
}
