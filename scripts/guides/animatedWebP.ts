import type { Page } from "playwright-core";
import type { Frame } from "./Camera";

interface Size {
  width: number;
  height: number;
}

const chunk = (name: string, ...content: Buffer[]): Buffer => {
  const body = Buffer.concat(content);
  const head = Buffer.alloc(8);
  head.write(name, "latin1");
  head.writeUInt32LE(body.length, 4);
  return Buffer.concat([head, body, Buffer.alloc(body.length % 2)]);
};
const uint24 = (...values: number[]): Buffer =>
  Buffer.concat(
    values.map((value) => {
      const bytes = Buffer.alloc(3);
      bytes.writeUIntLE(value, 0, 3);
      return bytes;
    }),
  );

const ANIMATED_WITH_ALPHA = 0x12;
/** Each picture stands for itself: the one before it is not seen through it. */
const REPLACES = 0x02;

/** Pictures that move for ever, with a transparent ground. */
export async function animatedWebP(page: Page, frames: Frame[], size: Size): Promise<Buffer> {
  const { width, height } = size;
  const pictures: Buffer[] = [];
  for (const { picture, duration } of frames) {
    const still = await compress(page, picture, size);
    const place = uint24(0, 0, width - 1, height - 1, duration);
    pictures.push(chunk("ANMF", place, Buffer.from([REPLACES]), ...imageChunks(still)));
  }
  const canvas = Buffer.concat([
    Buffer.from([ANIMATED_WITH_ALPHA, 0, 0, 0]),
    uint24(width - 1, height - 1),
  ]);
  return chunk(
    "RIFF",
    Buffer.from("WEBP"),
    chunk("VP8X", canvas),
    chunk("ANIM", Buffer.alloc(6)),
    ...pictures,
  );
}

async function compress(page: Page, picture: Buffer, size: Size): Promise<Buffer> {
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

/** Of a still picture's file, without what only describes it. */
function imageChunks(file: Buffer): Buffer[] {
  const chunks: Buffer[] = [];
  for (let at = 12; at < file.length; ) {
    const name = file.toString("latin1", at, at + 4);
    const length = file.readUInt32LE(at + 4);
    const end = at + 8 + length + (length % 2);
    if (["ALPH", "VP8 ", "VP8L"].includes(name)) chunks.push(file.subarray(at, end));
    at = end;
  }
  return chunks;
}
