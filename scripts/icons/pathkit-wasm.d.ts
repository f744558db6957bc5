/** The part of Skia's path library that the icon scripts use. */
declare module "pathkit-wasm" {
  /** Number of the path command, followed by its points. A conic curve ends with its weight. */
  export type Command = [verb: number, ...numbers: number[]];
  export interface Path {
    simplify(): Path;
    op(other: Path, operation: unknown): Path;
    toCmds(): Command[];
    transform(
      scaleX: number,
      skewX: number,
      x: number,
      skewY: number,
      scaleY: number,
      y: number,
      ...perspective: [0, 0, 1]
    ): Path;
    delete(): void;
  }
  export interface PathKit {
    FromSVGString(path: string): Path;
    PathOp: { UNION: unknown; DIFFERENCE: unknown };
  }
  export default function init(options: { locateFile(file: string): string }): Promise<PathKit>;
}
