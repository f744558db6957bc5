/** The part of Skia's paths that the icons need. */
declare module "pathkit-wasm" {
  /** Number of the verb, then its points; a conic ends with its weight. */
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
