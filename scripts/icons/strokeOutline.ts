import { type Point, readStrokes, type Segment } from "./readStrokes";

/** The edge around a line of this width with round ends and corners, as path data that may cross itself. */
export function strokeOutline(path: string, width: number): string {
  return readStrokes(path)
    .map(({ segments, isClosed }) => {
      const back = segments.map(reversed).reverse();
      const [there, andBack] = [segments, back].map((side) => edge(side, width / 2, isClosed));
      return isClosed
        ? `M${there}ZM${andBack}Z`
        : `M${there}${cap(segments, width)}L${andBack}${cap(back, width)}Z`;
    })
    .join("");
}

const minus = (a: Point, b: Point): Point => ({ x: a.x - b.x, y: a.y - b.y });
const write = ({ x, y }: Point) => `${x.toFixed(5)} ${y.toFixed(5)} `;
const arcTo = (radius: number, isLarge: boolean, sweep: boolean, to: Point) =>
  `A${radius} ${radius} 0 ${isLarge ? 1 : 0} ${sweep ? 1 : 0} ${write(to)}`;

const reversed = ({ from, to, arc }: Segment): Segment => ({
  from: to,
  to: from,
  arc: arc && { ...arc, radius: -arc.radius },
});

/** Where the line is heading at one of its points, as a unit vector. */
function direction({ from, to, arc }: Segment, at: Point): Point {
  if (!arc) {
    const { x, y } = minus(to, from);
    const length = Math.hypot(x, y);
    return { x: x / length, y: y / length };
  }
  const { x, y } = minus(at, arc.centre);
  return { x: -y / arc.radius, y: x / arc.radius };
}

/** Beside a point of the line, to its left. */
function beside(segment: Segment, at: Point, distance: number): Point {
  const { x, y } = direction(segment, at);
  return { x: at.x + y * distance, y: at.y - x * distance };
}

function edge(segments: Segment[], distance: number, isClosed: boolean): string {
  const first = segments[0] as Segment;
  let result = write(beside(first, first.from, distance));
  for (const [index, segment] of segments.entries()) {
    const end = beside(segment, segment.to, distance);
    const radius = segment.arc && segment.arc.radius + distance;
    if (segment.arc && radius && Math.sign(radius) === Math.sign(segment.arc.radius)) {
      result += arcTo(Math.abs(radius), segment.arc.isLarge, radius > 0, end);
    } else {
      result += `L${write(end)}`;
    }
    const next = segments[index + 1] ?? (isClosed ? first : null);
    if (next) result += corner(segment, next, distance);
  }
  return result;
}

function corner(before: Segment, after: Segment, distance: number): string {
  const [a, b] = [direction(before, before.to), direction(after, after.from)];
  const turn = a.x * b.y - a.y * b.x;
  if (Math.abs(turn) < 1e-4 && a.x * b.x + a.y * b.y > 0) return "";
  const next = beside(after, after.from, distance);
  // Inside a corner the edge goes through its tip, so that no gap can open.
  return turn > 0 ? arcTo(distance, false, true, next) : `L${write(before.to)}L${write(next)}`;
}

function cap(segments: Segment[], width: number): string {
  const last = segments.at(-1) as Segment;
  const heading = direction(last, last.to);
  const tip = { x: last.to.x + (heading.x * width) / 2, y: last.to.y + (heading.y * width) / 2 };
  const end = beside(last, last.to, -width / 2);
  return `${arcTo(width / 2, false, true, tip)}${arcTo(width / 2, false, true, end)}`;
}
