import type { Drawing } from "./Drawing";
import { LOGO_SYMBOL, logoBars, logoLetters } from "./logo";
import {
  createCirclePath,
  createGlobePath,
  createPolygonPath,
  createRectanglePath,
  createSparklePath,
} from "./shapePaths";

const BACKSPACE_OUTLINE_PATH = createPolygonPath(
  2.2,
  [2.1, 10, 1.3],
  [7.5, 3.6],
  [21.9, 3.6, 2.7],
  [21.9, 16.4, 2.7],
  [7.5, 16.4],
);
const BACKSPACE_CROSS_PATH = "M11.75 7.55l4.9 4.9M16.65 7.55l-4.9 4.9";
const SHIFT_ARROW_PATH = createPolygonPath(
  0.9,
  [12, 1.9],
  [21.2, 11.1],
  [16, 11.1, 0],
  [16, 17.2, 1.3],
  [8, 17.2, 1.3],
  [8, 11.1, 0],
  [2.8, 11.1],
);

/** Drawings of the keyboard's icons. Each icon has a single colour. */
export const keyboardIcons = {
  undo: {
    box: [20, 20],
    shapes: [{ line: "M7.4 3.9 3.9 7.4 7.4 10.9M3.9 7.4h8a4.3 4.3 0 0 1 0 8.6H7.6" }],
  },
  delete: { box: [24, 20], shapes: [{ line: BACKSPACE_OUTLINE_PATH + BACKSPACE_CROSS_PATH }] },
  deleteFilled: {
    box: [24, 20],
    shapes: [
      { line: BACKSPACE_OUTLINE_PATH, area: BACKSPACE_OUTLINE_PATH, cutLine: BACKSPACE_CROSS_PATH },
    ],
  },
  microphone: {
    box: [41, 41],
    shapes: [
      { line: "M8.9 18.2v.8a11.6 11.6 0 0 0 23.2 0v-.8M20.5 30.6v5.8M14.3 36.4h12.4", width: 3.3 },
      { area: createRectanglePath(14.6, 3.2, 11.8, 20.8, 5.9) },
    ],
  },
  logo: { box: [20, 20], shapes: logoBars },
  logoTitle: { box: [92, 20], shapes: [...logoLetters, LOGO_SYMBOL] },
  logoNoTitle: { box: [92, 20], shapes: [LOGO_SYMBOL] },
  info: {
    box: [16, 16],
    shapes: [
      { line: "M8 7.75v3.35", area: createCirclePath(8, 5.05, 0.95) },
      { line: createCirclePath(8, 8, 6.3), evenOdd: true },
    ],
  },
  error: {
    box: [16, 16],
    shapes: [
      {
        line: `${createCirclePath(8, 8, 6.3)}M8 4.9v3.35`,
        area: createCirclePath(8, 10.95, 0.95),
        evenOdd: true,
      },
    ],
  },
  switch: { box: [24, 24], shapes: [{ line: createGlobePath(12, 12, 8.7), evenOdd: true }] },
  space: {
    box: [20, 20],
    shapes: [{ line: "M3.2 8.1V11a1.6 1.6 0 0 0 1.6 1.6h10.4a1.6 1.6 0 0 0 1.6-1.6V8.1" }],
  },
  rewrite: {
    box: [20, 20],
    shapes: [
      {
        line: "M5.69 11.34 11.9 5.13a2.1 2.1 0 0 1 2.97 2.97L8.66 14.31 4.6 15.4z",
        width: 1.6,
        evenOdd: true,
      },
      { area: createSparklePath(5.1, 5.3, 2.9) },
      { area: createSparklePath(15.4, 14.9, 2.4) },
      { area: createSparklePath(10.2, 2.5, 1.3) },
    ],
  },
  wave: {
    box: [24, 24],
    shapes: [{ line: "M4 9.8V14M8 6.4V17M12 4v16.4M16 7.4V16M20 10.1v4.1", width: 2 }],
  },
  close: { box: [16, 16], shapes: [{ line: "M4.1 4.1l7.8 7.8M11.9 4.1l-7.8 7.8", width: 1.6 }] },
  add: { box: [18, 18], shapes: [{ line: "M9 3.4v11.2M3.4 9h11.2" }] },
  confetti: {
    box: [14, 14],
    shapes: [
      {
        line: createPolygonPath(0.6, [1.62, 12.38, 0.85], [4.09, 4.89], [9.11, 9.91]),
        width: 1.3,
        evenOdd: true,
      },
      { line: "M7 1.5a2.24 2.24 0 0 1-.2 3.2", width: 1.3 },
      { line: "M9.3 7.2a2.24 2.24 0 0 1 3.2-.2", width: 1.3 },
      {
        area:
          createCirclePath(3.6, 1.9, 0.8) +
          createCirclePath(10.9, 3.1, 0.95) +
          createCirclePath(12.1, 10.4, 0.8),
        evenOdd: true,
      },
    ],
  },
  mention: {
    box: [18, 18],
    shapes: [
      {
        line: `${createCirclePath(9, 9, 2.85)}M11.85 6.1V10a1.95 1.95 0 0 0 3.9 0V9a6.75 6.75 0 1 0-2.75 5.4`,
        width: 1.55,
      },
    ],
  },
  diamond: {
    box: [32, 32],
    shapes: [
      {
        line: `${createPolygonPath(0.8, [8.8, 5.2], [23.2, 5.2], [29, 12.6], [16, 27.6, 1.8], [3, 12.6])}M3 12.6h26M16 5.2 11.4 12.6 16 27.6 20.6 12.6z`,
        width: 2.4,
      },
    ],
  },
  sandglass: {
    box: [16, 16],
    shapes: [
      {
        line: "M3.7 2.3h8.6M3.7 13.7h8.6M4.9 2.3v1.6a3.4 3.4 0 0 0 1.4 2.2L8 7.4 9.7 6.1a3.4 3.4 0 0 0 1.4-2.2V2.3M4.9 13.7v-1.6a3.4 3.4 0 0 1 1.4-2.2L8 8.6l1.7 1.3a3.4 3.4 0 0 1 1.4 2.2v1.6M8 7.4v1.2",
        area: "M5.3 13.3v-.6a4.6 4.6 0 0 1 5.4 0v.6z",
        evenOdd: true,
      },
    ],
  },
  shiftOff: { box: [24, 20], shapes: [{ line: SHIFT_ARROW_PATH }] },
  shiftOn: { box: [24, 20], shapes: [{ line: SHIFT_ARROW_PATH, area: SHIFT_ARROW_PATH }] },
  shiftCapsLock: {
    box: [18, 18],
    shapes: [
      {
        line: "M5.8 16h6.4",
        width: 1.9,
        area: createPolygonPath(
          1.55,
          [9, 0.14],
          [18.61, 9.75],
          [13.25, 9.75, 0],
          [13.25, 13.05, 1.75],
          [4.75, 13.05, 1.75],
          [4.75, 9.75, 0],
          [-0.61, 9.75],
        ),
      },
    ],
  },
  return: {
    box: [20, 18],
    shapes: [{ line: "M16.7 3.2v4.4a2.8 2.8 0 0 1-2.8 2.8H3.5M7.2 6.7 3.5 10.4l3.7 3.7" }],
  },
  search: {
    box: [19, 19],
    shapes: [{ line: `${createCirclePath(8.3, 8.3, 5.6)}M12.3 12.3l4.2 4.2` }],
  },
  go: { box: [14, 12], shapes: [{ line: "M1.3 6h11.3M8.1 1.5 12.6 6l-4.5 4.5", width: 1.7 }] },
  send: { box: [11, 14], shapes: [{ line: "M5.5 12.8V1.5M1.1 5.9l4.4-4.4 4.4 4.4", width: 1.7 }] },
  next: { box: [15, 15], shapes: [{ line: "M5.3 2.6l4.9 4.9-4.9 4.9", width: 1.7 }] },
  done: { box: [13, 12], shapes: [{ line: "M1.2 6.5l3.5 3.5 7-8", width: 1.7 }] },
  "chevron-down": { box: [16, 16], shapes: [{ line: "M3.6 5.9 8 10.3l4.4-4.4", width: 1.7 }] },
} satisfies Record<string, Drawing>;
