import type { Drawing } from "./Drawing";
import { createCirclePath, createPolygonPath, createRectanglePath } from "./shapePaths";

const WHITE_TILE = { rectangle: [0, 0, 20, 20, 6], fill: "white" } as const;

/**
 * Returns the SVG path of a ring segment between two angles. The angles are in degrees, measured
 * clockwise from three o'clock.
 */
function createRingSegmentPath(
  x: number,
  y: number,
  outerRadius: number,
  innerRadius: number,
  startAngle: number,
  endAngle: number,
) {
  const getPoint = (radius: number, degrees: number) => {
    const angle = (degrees * Math.PI) / 180;
    return `${(x + radius * Math.cos(angle)).toFixed(3)} ${(y + radius * Math.sin(angle)).toFixed(3)}`;
  };
  return `M${getPoint(outerRadius, startAngle)}A${outerRadius} ${outerRadius} 0 0 1 ${getPoint(outerRadius, endAngle)}L${getPoint(innerRadius, endAngle)}A${innerRadius} ${innerRadius} 0 0 0 ${getPoint(innerRadius, startAngle)}z`;
}

/**
 * Returns a function that rotates a point around the centre of a logo. The function takes
 * coordinates relative to the centre, and returns them relative to the logo's top left corner.
 */
function createRotation(degrees: number) {
  const angle = (degrees * Math.PI) / 180;
  const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
  return (x: number, y: number) =>
    `${(10 + x * cos - y * sin).toFixed(3)} ${(10 + x * sin + y * cos).toFixed(3)}`;
}

/** SVG path of six interwoven strands. Each is rotated by 60 degrees against the previous one. */
const CHATGPT_LOGO_PATH = [0, 60, 120, 180, 240, 300]
  .map(createRotation)
  .map(
    (rotate) =>
      `M${rotate(-2.1, 1.2)}L${rotate(-2.1, -3.1)}A2.6 2.6 0 0 1 ${rotate(1.75, -5.4)}L${rotate(4.2, -4)}`,
  )
  .join("");

/**
 * Returns the SVG path of a bar and the drop next to it, rotated clockwise in steps of 90 degrees.
 */
function createSlackLogoQuarterPath(quarterTurns: number): string {
  const rotate = createRotation(90 * quarterTurns);
  const arcTo = (x: number, y: number) => `A1.45 1.45 0 0 1 ${rotate(x, y)}`;
  return [
    `M${rotate(-5.3, -3.5)}L${rotate(-2, -3.5)}${arcTo(-2, -0.6)}L${rotate(-5.3, -0.6)}${arcTo(-5.3, -3.5)}z`,
    `M${rotate(-2, -6.8)}${arcTo(-0.55, -5.35)}L${rotate(-0.55, -3.9)}L${rotate(-2, -3.9)}${arcTo(-2, -6.8)}z`,
  ].join("");
}

/**
 * Logos of other companies. The long paths come from the Simple Icons collection (CC0). Its icons
 * have a view box of 24 × 24 units.
 */
export const brandLogos = {
  Android: {
    box: [24, 24],
    shapes: [
      {
        area: "M18.4395 5.5586c-.675 1.1664-1.352 2.3318-2.0274 3.498-.0366-.0155-.0742-.0286-.1113-.043-1.8249-.6957-3.484-.8-4.42-.787-1.8551.0185-3.3544.4643-4.2597.8203-.084-.1494-1.7526-3.021-2.0215-3.4864a1.1451 1.1451 0 0 0-.1406-.1914c-.3312-.364-.9054-.4859-1.379-.203-.475.282-.7136.9361-.3886 1.5019 1.9466 3.3696-.0966-.2158 1.9473 3.3593.0172.031-.4946.2642-1.3926 1.0177C2.8987 12.176.452 14.772 0 18.9902h24c-.119-1.1108-.3686-2.099-.7461-3.0683-.7438-1.9118-1.8435-3.2928-2.7402-4.1836a12.1048 12.1048 0 0 0-2.1309-1.6875c.6594-1.122 1.312-2.2559 1.9649-3.3848.2077-.3615.1886-.7956-.0079-1.1191a1.1001 1.1001 0 0 0-.8515-.5332c-.5225-.0536-.9392.3128-1.0488.5449z",
        cutArea: createCirclePath(17.6, 14.7, 1.02) + createCirclePath(6.4, 14.7, 1.02),
        evenOdd: true,
      },
    ],
  },
  Apple: {
    box: [18, 18],
    shapes: [
      {
        area: "M12.152 6.896c-.948 0-2.415-1.078-3.96-1.04-2.04.027-3.91 1.183-4.961 3.014-2.117 3.675-.546 9.103 1.519 12.09 1.013 1.454 2.208 3.09 3.792 3.039 1.52-.065 2.09-.987 3.935-.987 1.831 0 2.35.987 3.96.948 1.637-.026 2.676-1.48 3.676-2.948 1.156-1.688 1.636-3.325 1.662-3.415-.039-.013-3.182-1.221-3.22-4.857-.026-3.04 2.48-4.494 2.597-4.559-1.429-2.09-3.623-2.324-4.39-2.376-2-.156-3.675 1.09-4.61 1.09zM15.53 3.83c.843-1.012 1.4-2.427 1.245-3.83-1.207.052-2.662.805-3.532 1.818-.78.896-1.454 2.338-1.273 3.714 1.338.104 2.715-.688 3.559-1.701",
        transform: [0.69, 0.72, 0.4],
      },
    ],
  },
  ChatGPT: {
    box: [20, 20],
    shapes: [WHITE_TILE, { line: CHATGPT_LOGO_PATH, width: 1.05, fill: "black" }],
  },
  Facebook: {
    box: [14, 14],
    shapes: [
      { area: "M5.6 13V4.5A3.4 3.4 0 0 1 9 1.1h1.6v2.3H9.2a1.1 1.1 0 0 0-1.1 1.1V13z" },
      { area: "M3.5 5.7h6.9l-.4 2.4H3.5z" },
    ],
  },
  Gmail: {
    box: [20, 20],
    shapes: [
      WHITE_TILE,
      { area: "M4.3 15.2h2.3V9.6L3.3 7.1v7.1a1 1 0 0 0 1 1z", fill: "#4285F4" },
      { area: "M13.4 15.2h2.3a1 1 0 0 0 1-1V7.1l-3.3 2.5z", fill: "#34A853" },
      { area: "M13.4 5.4v4.2l3.3-2.5V6a1.7 1.7 0 0 0-2.7-1.1z", fill: "#FBBC04" },
      { area: "M6.6 9.6V5.4L10 8l3.4-2.6v4.2L10 12.2z", fill: "#EA4335", evenOdd: true },
      { area: "M3.3 6v1.1l3.3 2.5V5.4L6 4.9A1.7 1.7 0 0 0 3.3 6z", fill: "#C5221F" },
    ],
  },
  Google: {
    box: [18, 18],
    shapes: [
      { area: createRingSegmentPath(9, 9, 8, 4.9, 150, 210), fill: "#FFC107" },
      { area: createRingSegmentPath(9, 9, 8, 4.9, 210, 314), fill: "#FF3D00" },
      { area: createRingSegmentPath(9, 9, 8, 4.9, 50, 150), fill: "#4CAF50" },
      {
        area: `${createRingSegmentPath(9, 9, 8, 4.9, 0, 50)}M9 7.5h7.85a8 8 0 0 1 .15 1.5l-.2 1.6H9z`,
        fill: "#1976D2",
      },
    ],
  },
  Instagram: {
    box: [12, 12],
    shapes: [
      {
        line: createRectanglePath(1.2, 1.2, 9.6, 9.6, 2.8) + createCirclePath(6, 6, 2.3),
        area: createCirclePath(8.75, 3.25, 0.65),
        width: 1.1,
      },
    ],
  },
  LinkedIn: {
    box: [12, 12],
    shapes: [
      {
        area: createRectanglePath(0.8, 0.8, 10.4, 10.4, 1.3),
        cutArea: `${createRectanglePath(2.4, 4.7, 1.5, 4.8)}${createCirclePath(3.15, 3.2, 0.9)}M5 4.7h1.45v.65a1.9 1.9 0 0 1 3.15 1.45v2.7H8.1V7.1a.85.85 0 0 0-1.65 0v2.4H5z`,
        evenOdd: true,
      },
    ],
  },
  Slack: {
    box: [20, 20],
    shapes: [
      WHITE_TILE,
      ...["#36C5F0", "#2EB67D", "#ECB22E", "#E01E5A"].map((fill, quarterTurns) => ({
        area: createSlackLogoQuarterPath(quarterTurns),
        fill,
        evenOdd: true as const,
      })),
    ],
  },
  TikTok: {
    box: [11, 12],
    shapes: [
      {
        area: "M12.525.02c1.31-.02 2.61-.01 3.91-.02.08 1.53.63 3.09 1.75 4.17 1.12 1.11 2.7 1.62 4.24 1.79v4.03c-1.44-.05-2.89-.35-4.2-.97-.57-.26-1.1-.59-1.62-.93-.01 2.92.01 5.84-.02 8.75-.08 1.4-.54 2.79-1.35 3.94-1.31 1.92-3.58 3.17-5.91 3.21-1.43.08-2.86-.31-4.08-1.03-2.02-1.19-3.44-3.37-3.65-5.71-.02-.5-.03-1-.01-1.49.18-1.9 1.12-3.72 2.58-4.96 1.66-1.44 3.98-2.13 6.15-1.72.02 1.48-.04 2.96-.04 4.44-.99-.32-2.15-.23-3.02.37-.63.41-1.11 1.04-1.36 1.75-.21.51-.15 1.07-.14 1.61.24 1.64 1.82 3.02 3.5 2.87 1.12-.01 2.19-.66 2.77-1.61.19-.33.4-.67.41-1.06.1-1.79.06-3.57.07-5.36.01-4.03-.01-8.05.02-12.07z",
        transform: [0.48, -0.28, 0.24],
      },
    ],
  },
  WhatsApp: {
    box: [20, 20],
    shapes: [
      WHITE_TILE,
      { area: `${createCirclePath(10, 9.9, 7)}M3.2 16.9l1-3.8 2.8 2.8z`, fill: "#B3B3B3" },
      { area: `${createCirclePath(10, 9.8, 6.9)}M3.2 16.7l1-3.8 2.8 2.8z`, fill: "white" },
      {
        area: `${createCirclePath(10, 9.8, 5.8)}M4.7 15.2l.8-3 2.2 2.2z`,
        fill: { from: [9.85128, 4.83684, "#57D163"], to: [9.91042, 14.8067, "#23B33A"] },
      },
      {
        line: "M7.9 7.6a5.6 5.6 0 0 0 4.4 4.5",
        area:
          createPolygonPath(0.6, [7, 6.8], [8.5, 6.4], [9.3, 8.4], [8, 9.2]) +
          createPolygonPath(0.6, [11, 11.6], [11.8, 10.7], [13.6, 11.6], [13, 13.1]),
        width: 1.3,
        fill: "white",
        evenOdd: true,
      },
    ],
  },
  Windows: {
    box: [24, 24],
    shapes: [
      [3, 3],
      [12.6, 3],
      [3, 12.6],
      [12.6, 12.6],
    ].map(([x, y]) => ({ area: createRectanglePath(x as number, y as number, 8.4, 8.4) })),
  },
  X: {
    box: [12, 12],
    shapes: [
      {
        area: "M14.234 10.162 22.977 0h-2.072l-7.591 8.824L7.251 0H.258l9.168 13.343L.258 24H2.33l8.016-9.318L16.749 24h6.993zm-2.837 3.299-.929-1.329L3.076 1.56h3.182l5.965 8.532.929 1.329 7.754 11.09h-3.182z",
        transform: [0.45, 0.6, 0.6],
      },
    ],
  },
  YouTube: {
    box: [13, 9],
    shapes: [
      { area: createRectanglePath(0.2, 0.1, 12.6, 8.8, 2.2), cutArea: "M5.2 2.6v3.8l3.3-1.9z" },
    ],
  },
} satisfies Record<string, Drawing>;
