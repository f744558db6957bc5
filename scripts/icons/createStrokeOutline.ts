import { type Point, parseStrokes, type Segment } from "./parseStrokes";

/**
 * Converts a stroke with round caps and joins to the SVG path of its outline. The outline may
 * intersect itself.
 */
export function createStrokeOutline(path: string, width: number): string {
  return parseStrokes(path)
    .map(({ segments, isClosed }) => {
      const reversedSegments = segments.map(reverseSegment).reverse();
      const [leftEdge, rightEdge] = [segments, reversedSegments].map((side) =>
        createEdge(side, width / 2, isClosed),
      );
      return isClosed
        ? `M${leftEdge}ZM${rightEdge}Z`
        : `M${leftEdge}${createCap(segments, width)}L${rightEdge}${createCap(reversedSegments, width)}Z`;
    })
    .join("");
}

const subtractPoints = (a: Point, b: Point): Point => ({ x: a.x - b.x, y: a.y - b.y });
const formatPoint = ({ x, y }: Point) => `${x.toFixed(5)} ${y.toFixed(5)} `;
const formatArc = (radius: number, isLarge: boolean, sweep: boolean, to: Point) =>
  `A${radius} ${radius} 0 ${isLarge ? 1 : 0} ${sweep ? 1 : 0} ${formatPoint(to)}`;

const reverseSegment = ({ from, to, arc }: Segment): Segment => ({
  from: to,
  to: from,
  arc: arc && { ...arc, radius: -arc.radius },
});

/** Returns the direction of the line at one of its points, as a unit vector. */
function getDirection({ from, to, arc }: Segment, at: Point): Point {
  if (!arc) {
    const { x, y } = subtractPoints(to, from);
    const length = Math.hypot(x, y);
    return { x: x / length, y: y / length };
  }
  const { x, y } = subtractPoints(at, arc.centre);
  return { x: -y / arc.radius, y: x / arc.radius };
}

/** Returns the point at this distance to the left of a point on the line. */
function getOffsetPoint(segment: Segment, at: Point, distance: number): Point {
  const { x, y } = getDirection(segment, at);
  return { x: at.x + y * distance, y: at.y - x * distance };
}

function createEdge(segments: Segment[], distance: number, isClosed: boolean): string {
  const first = segments[0] as Segment;
  let result = formatPoint(getOffsetPoint(first, first.from, distance));
  for (const [index, segment] of segments.entries()) {
    const end = getOffsetPoint(segment, segment.to, distance);
    const radius = segment.arc && segment.arc.radius + distance;
    if (segment.arc && radius && Math.sign(radius) === Math.sign(segment.arc.radius)) {
      result += formatArc(Math.abs(radius), segment.arc.isLarge, radius > 0, end);
    } else {
      result += `L${formatPoint(end)}`;
    }
    const next = segments[index + 1] ?? (isClosed ? first : null);
    if (next) result += createCorner(segment, next, distance);
  }
  return result;
}

function createCorner(previous: Segment, following: Segment, distance: number): string {
  const [a, b] = [getDirection(previous, previous.to), getDirection(following, following.from)];
  const turn = a.x * b.y - a.y * b.x;
  if (Math.abs(turn) < 1e-4 && a.x * b.x + a.y * b.y > 0) return "";
  const nextEdgePoint = getOffsetPoint(following, following.from, distance);
  // On the inner side of a corner, the outline passes through the corner point. This prevents gaps.
  return turn > 0
    ? formatArc(distance, false, true, nextEdgePoint)
    : `L${formatPoint(previous.to)}L${formatPoint(nextEdgePoint)}`;
}

function createCap(segments: Segment[], width: number): string {
  const last = segments.at(-1) as Segment;
  const heading = getDirection(last, last.to);
  const tip = { x: last.to.x + (heading.x * width) / 2, y: last.to.y + (heading.y * width) / 2 };
  const end = getOffsetPoint(last, last.to, -width / 2);
  return `${formatArc(width / 2, false, true, tip)}${formatArc(width / 2, false, true, end)}`;
}
