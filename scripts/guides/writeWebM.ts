export interface Block {
  data: Uint8Array;
  /** In milliseconds. */
  time: number;
  isKey: boolean;
}

interface Video {
  width: number;
  height: number;
  duration: number;
  /** The first one must be a key frame; all of them lie within half a minute. */
  blocks: Block[];
}

const element = (id: number, ...content: Uint8Array[]): Buffer => {
  const body = Buffer.concat(content);
  const head = Buffer.alloc(8);
  head.writeBigUInt64BE((1n << 56n) | BigInt(body.length));
  return Buffer.concat([Buffer.from(id.toString(16), "hex"), head, body]);
};
const number = (id: number, value: number) => {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return element(id, bytes);
};
const text = (id: number, value: string) => element(id, Buffer.from(value));

/** A WebM file with one silent VP9 track. Players can go back to its start. */
export function writeWebM({ width, height, duration, blocks }: Video): Buffer {
  const length = Buffer.alloc(8);
  length.writeDoubleBE(duration);
  const info = element(
    0x1549a966,
    number(0x2ad7b1, 1_000_000),
    element(0x4489, length),
    text(0x4d80, "talvoran"),
    text(0x5741, "talvoran"),
  );
  const video = element(0xe0, number(0xb0, width), number(0xba, height));
  const track = [number(0xd7, 1), number(0x73c5, 1), number(0x83, 1), text(0x86, "V_VP9"), video];
  const tracks = element(0x1654ae6b, element(0xae, ...track));
  const cluster = element(0x1f43b675, number(0xe7, 0), ...blocks.map(simpleBlock));
  const position = element(0xb7, number(0xf7, 1), number(0xf1, info.length + tracks.length));
  const cues = element(0x1c53bb6b, element(0xbb, number(0xb3, 0), position));
  const head = element(
    0x1a45dfa3,
    number(0x4286, 1),
    number(0x42f7, 1),
    number(0x42f2, 4),
    number(0x42f3, 8),
    text(0x4282, "webm"),
    number(0x4287, 4),
    number(0x4285, 2),
  );
  return Buffer.concat([head, element(0x18538067, info, tracks, cluster, cues)]);
}

function simpleBlock({ data, time, isKey }: Block): Buffer {
  const head = Buffer.from([0x81, 0, 0, isKey ? 0x80 : 0]);
  head.writeInt16BE(time, 1);
  return element(0xa3, head, data);
}
