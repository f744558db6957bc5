import type { Page } from "playwright-core";
import type { RecordedFrame } from "./ScreenRecorder";

interface Size {
  width: number;
  height: number;
}

const encodeChunk = (name: string, ...content: Buffer[]): Buffer => {
  const body = Buffer.concat(content);
  const header = Buffer.alloc(8);
  header.write(name, "latin1");
  header.writeUInt32LE(body.length, 4);
  return Buffer.concat([header, body, Buffer.alloc(body.length % 2)]);
};
const encodeUint24 = (...values: number[]): Buffer =>
  Buffer.concat(
    values.map((value) => {
      const bytes = Buffer.alloc(3);
      bytes.writeUIntLE(value, 0, 3);
      return bytes;
    }),
  );

const ANIMATION_AND_ALPHA_FLAGS = 0x12;
/**
 * Flag that replaces the previous frame instead of drawing over it. Otherwise, the previous frame
 * would be visible through transparent areas.
 */
const REPLACE_PREVIOUS_FRAME_FLAG = 0x02;

/** Creates an animated WebP image that repeats forever and has a transparent background. */
export async function encodeAnimatedWebP(
  page: Page,
  frames: RecordedFrame[],
  size: Size,
): Promise<Buffer> {
  const { width, height } = size;
  const frameChunks: Buffer[] = [];
  for (const { picture, duration } of frames) {
    const webP = await compressToWebP(page, picture, size);
    const frameHeader = encodeUint24(0, 0, width - 1, height - 1, duration);
    frameChunks.push(
      encodeChunk(
        "ANMF",
        frameHeader,
        Buffer.from([REPLACE_PREVIOUS_FRAME_FLAG]),
        ...extractImageChunks(webP),
      ),
    );
  }
  const canvasHeader = Buffer.concat([
    Buffer.from([ANIMATION_AND_ALPHA_FLAGS, 0, 0, 0]),
    encodeUint24(width - 1, height - 1),
  ]);
  return encodeChunk(
    "RIFF",
    Buffer.from("WEBP"),
    encodeChunk("VP8X", canvasHeader),
    encodeChunk("ANIM", Buffer.alloc(6)),
    ...frameChunks,
  );
}

async function compressToWebP(page: Page, picture: Buffer, size: Size): Promise<Buffer> {
  const data = await page.evaluate(
    async ([picture, { width, height }]) => {
      const bytes = Uint8Array.from(atob(picture), (letter) => letter.charCodeAt(0));
      const canvas = document.createElement("canvas");
      Object.assign(canvas, { width, height });
      const bitmap = await createImageBitmap(new Blob([bytes]));
      canvas.getContext("2d")?.drawImage(bitmap, 0, 0, width, height);
      return canvas.toDataURL("image/webp", 0.85);
    },
    [picture.toString("base64"), size] as const,
  );
  return Buffer.from(data.slice(data.indexOf(",") + 1), "base64");
}

/** Returns the image data of a still WebP file, without its metadata. */
function extractImageChunks(file: Buffer): Buffer[] {
  const chunks: Buffer[] = [];
  for (let offset = 12; offset < file.length; ) {
    const name = file.toString("latin1", offset, offset + 4);
    const length = file.readUInt32LE(offset + 4);
    const end = offset + 8 + length + (length % 2);
    if (["ALPH", "VP8 ", "VP8L"].includes(name)) chunks.push(file.subarray(offset, end));
    offset = end;
  }
  return chunks;
}
