export interface Point {
  x: number;
  y: number;
}

/**
 * Segment of a stroke: a straight line or a circular arc. The radius of an arc is negative if the
 * arc turns left.
 */
export interface Segment {
  from: Point;
  to: Point;
  arc?: { centre: Point; radius: number; isLarge: boolean };
}

export interface Contour {
  segments: Segment[];
  isClosed: boolean;
}

/**
 * Parses an SVG path that consists of straight lines and circular arcs: the commands M, L, H, V, A
 * and Z, in upper and lower case.
 */
export function parseStrokes(path: string): Contour[] {
  const result: Contour[] = [];
  const tokens = path.match(/[a-z]|-?(\d+\.?\d*|\.\d+)/gi) ?? [];
  let currentPoint: Point = { x: 0, y: 0 };
  let start = currentPoint;
  let command = "";
  let index = 0;
  const readNumber = () => Number(tokens[index++]);
  const readFlag = () => {
    // Path data may omit the space between flags, so "01" is two flags.
    const token = tokens[index] as string;
    if (token.length > 1) tokens[index] = token.slice(1);
    else index++;
    return token[0] === "1";
  };
  const lineTo = (to: Point, arc?: Segment["arc"]) => {
    if (!isSamePoint(currentPoint, to))
      result.at(-1)?.segments.push({ from: currentPoint, to, arc });
    currentPoint = to;
  };
  while (index < tokens.length) {
    if (/[a-z]/i.test(tokens[index] as string)) command = tokens[index++] as string;
    const isRelative = command === command.toLowerCase();
    const origin = isRelative ? currentPoint : { x: 0, y: 0 };
    const readPoint = () => ({ x: origin.x + readNumber(), y: origin.y + readNumber() });
    switch (command.toUpperCase()) {
      case "M":
        currentPoint = start = readPoint();
        result.push({ segments: [], isClosed: false });
        command = isRelative ? "l" : "L";
        break;
      case "L":
        lineTo(readPoint());
        break;
      case "H":
        lineTo({ x: origin.x + readNumber(), y: currentPoint.y });
        break;
      case "V":
        lineTo({ x: currentPoint.x, y: origin.y + readNumber() });
        break;
      case "A": {
        const radius = readNumber();
        index += 2;
        const [isLarge, sweep] = [readFlag(), readFlag()];
        const to = readPoint();
        lineTo(to, createArc(currentPoint, to, radius, isLarge, sweep));
        break;
      }
      case "Z":
        lineTo(start);
        (result.at(-1) as Contour).isClosed = true;
        break;
      default:
        throw new Error(`Lines can't contain the path command "${command}": ${path}`);
    }
  }
  return result;
}

function createArc(
  from: Point,
  to: Point,
  requestedRadius: number,
  isLarge: boolean,
  sweep: boolean,
) {
  const [x, y] = [to.x - from.x, to.y - from.y];
  const length = Math.hypot(x, y);
  const radius = Math.max(requestedRadius, length / 2);
  const height = Math.sqrt(Math.max(0, radius ** 2 - (length / 2) ** 2));
  const side = isLarge === sweep ? -1 : 1;
  const centre = {
    x: (from.x + to.x) / 2 - (side * height * y) / length,
    y: (from.y + to.y) / 2 + (side * height * x) / length,
  };
  return { centre, radius: sweep ? radius : -radius, isLarge };
}

const isSamePoint = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y) < 1e-6;
