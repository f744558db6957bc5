/** Path data of the figures that the icons are made of. */

export const circle = (x: number, y: number, radius: number) =>
  `M${x - radius} ${y}a${radius} ${radius} 0 0 1 ${2 * radius} 0a${radius} ${radius} 0 0 1 ${-2 * radius} 0z`;

export function rect(x: number, y: number, width: number, height: number, radius = 0): string {
  const [right, bottom] = [x + width, y + height];
  return polygon(radius, [x, y], [right, y], [right, bottom], [x, bottom]);
}

/** Its tips reach to the outer radius, the corners between them to the inner one. */
export function star(x: number, y: number, tips: number, outer: number, inner: number, round = 0) {
  const corners = Array.from({ length: 2 * tips }, (_, index): Corner => {
    const angle = (Math.PI * index) / tips - Math.PI / 2;
    const reach = index % 2 ? inner : outer;
    return [x + reach * Math.cos(angle), y + reach * Math.sin(angle)];
  });
  return polygon(round, ...corners);
}

/** The earth, with its equator and two meridians. */
export const globe = (x: number, y: number, radius: number) => {
  const meridian = `a${1.34 * radius} ${1.34 * radius} 0 0`;
  return [
    `${circle(x, y, radius)}M${x - radius} ${y}h${2 * radius}`,
    `M${x} ${y - radius + 0.03}${meridian} 1 0 ${2 * radius - 0.06}`,
    `M${x} ${y - radius + 0.03}${meridian} 0 0 ${2 * radius - 0.06}`,
  ].join("");
};

/** A wheel with teeth. */
export function cog(x: number, y: number, teeth: number, outer: number, inner: number): string {
  const corners = Array.from({ length: teeth }, (_, index) => index).flatMap((tooth) =>
    [
      [-0.31, inner],
      [-0.2, outer],
      [0.2, outer],
      [0.31, inner],
    ].map(([place, reach]): Corner => {
      const angle = (2 * Math.PI * (tooth + (place as number))) / teeth;
      return [x + (reach as number) * Math.sin(angle), y - (reach as number) * Math.cos(angle)];
    }),
  );
  return polygon(0.8, ...corners);
}

/** Four tips with hollow sides. */
export function sparkle(x: number, y: number, reach: number): string {
  const [near, middle, far] = [0.12, 0.24, 0.76].map((part) => part * reach) as Triple;
  const end = reach - near;
  return [
    `M${x} ${y - reach}c${near} ${far} ${middle} ${end} ${reach} ${reach}`,
    `c${-far} ${near} ${-end} ${middle} ${-reach} ${reach}`,
    `c${-near} ${-far} ${-middle} ${-end} ${-reach} ${-reach}`,
    `c${far} ${-near} ${end} ${-middle} ${reach} ${-reach}z`,
  ].join("");
}

type Triple = [number, number, number];
type Corner = readonly [x: number, y: number, radius?: number];

/** Straight lines from corner to corner; all corners are round by this radius or by their own. */
export function polygon(radius: number, ...corners: Corner[]): string {
  const turns = corners.map((_, index) => turn(radius, corners, index));
  return `M${turns.join("").slice(1)}z`;
}

function turn(common: number, corners: readonly Corner[], index: number): string {
  const at = (place: number) => corners[(place + corners.length) % corners.length] as Corner;
  const [x, y, radius = common] = at(index);
  if (!radius) return `L${x} ${y}`;
  const towards = ([toX, toY]: Corner) => {
    const length = Math.hypot(toX - x, toY - y);
    return { x: (toX - x) / length, y: (toY - y) / length };
  };
  const [back, on] = [towards(at(index - 1)), towards(at(index + 1))];
  const between = Math.acos(back.x * on.x + back.y * on.y);
  const distance = radius / Math.tan(between / 2);
  const place = (side: { x: number; y: number }) =>
    `${(x + side.x * distance).toFixed(3)} ${(y + side.y * distance).toFixed(3)}`;
  const sweep = back.y * on.x > back.x * on.y ? 1 : 0;
  return `L${place(back)}A${radius} ${radius} 0 0 ${sweep} ${place(on)}`;
}
