/** Functions that return the SVG paths of basic shapes. */

export const createCirclePath = (x: number, y: number, radius: number) =>
  `M${x - radius} ${y}a${radius} ${radius} 0 0 1 ${2 * radius} 0a${radius} ${radius} 0 0 1 ${-2 * radius} 0z`;

export function createRectanglePath(
  x: number,
  y: number,
  width: number,
  height: number,
  radius = 0,
): string {
  const [right, bottom] = [x + width, y + height];
  return createPolygonPath(radius, [x, y], [right, y], [right, bottom], [x, bottom]);
}

/**
 * Returns the SVG path of a star. Its tips are at `outerRadius` from the centre, and its inner
 * corners at `innerRadius`.
 */
export function createStarPath(
  x: number,
  y: number,
  tipCount: number,
  outerRadius: number,
  innerRadius: number,
  cornerRadius = 0,
) {
  const corners = Array.from({ length: 2 * tipCount }, (_, index): Corner => {
    const angle = (Math.PI * index) / tipCount - Math.PI / 2;
    const radius = index % 2 ? innerRadius : outerRadius;
    return [x + radius * Math.cos(angle), y + radius * Math.sin(angle)];
  });
  return createPolygonPath(cornerRadius, ...corners);
}

/** Returns the SVG path of a globe with an equator and two meridians. */
export const createGlobePath = (x: number, y: number, radius: number) => {
  const meridian = `a${1.34 * radius} ${1.34 * radius} 0 0`;
  return [
    `${createCirclePath(x, y, radius)}M${x - radius} ${y}h${2 * radius}`,
    `M${x} ${y - radius + 0.03}${meridian} 1 0 ${2 * radius - 0.06}`,
    `M${x} ${y - radius + 0.03}${meridian} 0 0 ${2 * radius - 0.06}`,
  ].join("");
};

/** Returns the SVG path of a gear wheel. */
export function createGearPath(
  x: number,
  y: number,
  toothCount: number,
  outerRadius: number,
  innerRadius: number,
): string {
  const corners = Array.from({ length: toothCount }, (_, index) => index).flatMap((tooth) =>
    [
      [-0.31, innerRadius],
      [-0.2, outerRadius],
      [0.2, outerRadius],
      [0.31, innerRadius],
    ].map(([offset, radius]): Corner => {
      const angle = (2 * Math.PI * (tooth + (offset as number))) / toothCount;
      return [x + (radius as number) * Math.sin(angle), y - (radius as number) * Math.cos(angle)];
    }),
  );
  return createPolygonPath(0.8, ...corners);
}

/** Returns the SVG path of a star with four tips and concave sides. */
export function createSparklePath(x: number, y: number, radius: number): string {
  const [near, middle, far] = [0.12, 0.24, 0.76].map((part) => part * radius) as Triple;
  const end = radius - near;
  return [
    `M${x} ${y - radius}c${near} ${far} ${middle} ${end} ${radius} ${radius}`,
    `c${-far} ${near} ${-end} ${middle} ${-radius} ${radius}`,
    `c${-near} ${-far} ${-middle} ${-end} ${-radius} ${-radius}`,
    `c${far} ${-near} ${end} ${-middle} ${radius} ${-radius}z`,
  ].join("");
}

type Triple = [number, number, number];
type Corner = readonly [x: number, y: number, radius?: number];

/**
 * Returns the SVG path of a closed polygon with rounded corners. A corner can have its own radius
 * instead of `radius`.
 */
export function createPolygonPath(radius: number, ...corners: Corner[]): string {
  const segments = corners.map((_, index) => roundCorner(radius, corners, index));
  return `M${segments.join("").slice(1)}z`;
}

function roundCorner(defaultRadius: number, corners: readonly Corner[], index: number): string {
  const getCorner = (cornerIndex: number) =>
    corners[(cornerIndex + corners.length) % corners.length] as Corner;
  const [x, y, radius = defaultRadius] = getCorner(index);
  if (!radius) return `L${x} ${y}`;
  const getDirectionTo = ([toX, toY]: Corner) => {
    const length = Math.hypot(toX - x, toY - y);
    return { x: (toX - x) / length, y: (toY - y) / length };
  };
  const [toPrevious, toNext] = [
    getDirectionTo(getCorner(index - 1)),
    getDirectionTo(getCorner(index + 1)),
  ];
  const angle = Math.acos(toPrevious.x * toNext.x + toPrevious.y * toNext.y);
  const distance = radius / Math.tan(angle / 2);
  const formatPointTowards = (direction: { x: number; y: number }) =>
    `${(x + direction.x * distance).toFixed(3)} ${(y + direction.y * distance).toFixed(3)}`;
  const sweep = toPrevious.y * toNext.x > toPrevious.x * toNext.y ? 1 : 0;
  return `L${formatPointTowards(toPrevious)}A${radius} ${radius} 0 0 ${sweep} ${formatPointTowards(toNext)}`;
}
