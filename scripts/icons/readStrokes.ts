export interface Point {
  x: number;
  y: number;
}

/** A part of a line: straight, or with a centre and a radius, which is negative to the left. */
export interface Segment {
  from: Point;
  to: Point;
  arc?: { centre: Point; radius: number; isLarge: boolean };
}

export interface Contour {
  segments: Segment[];
  isClosed: boolean;
}

/** Reads path data of straight lines and round arcs: M, L, H, V, A and Z, also in small letters. */
export function readStrokes(path: string): Contour[] {
  const result: Contour[] = [];
  const tokens = path.match(/[a-z]|-?(\d+\.?\d*|\.\d+)/gi) ?? [];
  let place: Point = { x: 0, y: 0 };
  let start = place;
  let command = "";
  let index = 0;
  const number = () => Number(tokens[index++]);
  const flag = () => {
    // "01" are two flags: small letters often stand without a blank.
    const token = tokens[index] as string;
    if (token.length > 1) tokens[index] = token.slice(1);
    else index++;
    return token[0] === "1";
  };
  const lineTo = (to: Point, arc?: Segment["arc"]) => {
    if (!isSame(place, to)) result.at(-1)?.segments.push({ from: place, to, arc });
    place = to;
  };
  while (index < tokens.length) {
    if (/[a-z]/i.test(tokens[index] as string)) command = tokens[index++] as string;
    const isRelative = command === command.toLowerCase();
    const origin = isRelative ? place : { x: 0, y: 0 };
    const point = () => ({ x: origin.x + number(), y: origin.y + number() });
    switch (command.toUpperCase()) {
      case "M":
        place = start = point();
        result.push({ segments: [], isClosed: false });
        command = isRelative ? "l" : "L";
        break;
      case "L":
        lineTo(point());
        break;
      case "H":
        lineTo({ x: origin.x + number(), y: place.y });
        break;
      case "V":
        lineTo({ x: place.x, y: origin.y + number() });
        break;
      case "A": {
        const radius = number();
        index += 2;
        const [isLarge, sweep] = [flag(), flag()];
        const to = point();
        lineTo(to, arcBetween(place, to, radius, isLarge, sweep));
        break;
      }
      case "Z":
        lineTo(start);
        (result.at(-1) as Contour).isClosed = true;
        break;
      default:
        throw new Error(`A stroke has no "${command}": ${path}`);
    }
  }
  return result;
}

function arcBetween(from: Point, to: Point, given: number, isLarge: boolean, sweep: boolean) {
  const [x, y] = [to.x - from.x, to.y - from.y];
  const length = Math.hypot(x, y);
  const radius = Math.max(given, length / 2);
  const height = Math.sqrt(Math.max(0, radius ** 2 - (length / 2) ** 2));
  const side = isLarge === sweep ? -1 : 1;
  const centre = {
    x: (from.x + to.x) / 2 - (side * height * y) / length,
    y: (from.y + to.y) / 2 + (side * height * x) / length,
  };
  return { centre, radius: sweep ? radius : -radius, isLarge };
}

const isSame = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y) < 1e-6;
