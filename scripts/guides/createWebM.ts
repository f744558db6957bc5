export interface VideoBlock {
  data: Uint8Array;
  /** Time at which the frame appears, in milliseconds. */
  time: number;
  isKey: boolean;
}

interface EncodedVideo {
  width: number;
  height: number;
  duration: number;
  /**
   * The frames of the video. The first one must be a key frame. All must start within 32 seconds,
   * because the file stores their times in milliseconds as signed 16-bit numbers.
   */
  blocks: VideoBlock[];
}

const encodeEbmlElement = (id: number, ...content: Uint8Array[]): Buffer => {
  const body = Buffer.concat(content);
  const header = Buffer.alloc(8);
  header.writeBigUInt64BE((1n << 56n) | BigInt(body.length));
  return Buffer.concat([Buffer.from(id.toString(16), "hex"), header, body]);
};
const encodeNumber = (id: number, value: number) => {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return encodeEbmlElement(id, bytes);
};
const encodeText = (id: number, value: string) => encodeEbmlElement(id, Buffer.from(value));

/**
 * Creates a WebM file with a VP9 track and no audio. The file has an index, so that players can
 * seek back to the start.
 */
export function createWebM({ width, height, duration, blocks }: EncodedVideo): Buffer {
  const durationBytes = Buffer.alloc(8);
  durationBytes.writeDoubleBE(duration);
  const info = encodeEbmlElement(
    0x1549a966,
    encodeNumber(0x2ad7b1, 1_000_000),
    encodeEbmlElement(0x4489, durationBytes),
    encodeText(0x4d80, "talvoran"),
    encodeText(0x5741, "talvoran"),
  );
  const video = encodeEbmlElement(0xe0, encodeNumber(0xb0, width), encodeNumber(0xba, height));
  const track = [
    encodeNumber(0xd7, 1),
    encodeNumber(0x73c5, 1),
    encodeNumber(0x83, 1),
    encodeText(0x86, "V_VP9"),
    video,
  ];
  const tracks = encodeEbmlElement(0x1654ae6b, encodeEbmlElement(0xae, ...track));
  const cluster = encodeEbmlElement(0x1f43b675, encodeNumber(0xe7, 0), ...blocks.map(encodeBlock));
  const position = encodeEbmlElement(
    0xb7,
    encodeNumber(0xf7, 1),
    encodeNumber(0xf1, info.length + tracks.length),
  );
  const cues = encodeEbmlElement(
    0x1c53bb6b,
    encodeEbmlElement(0xbb, encodeNumber(0xb3, 0), position),
  );
  const fileHeader = encodeEbmlElement(
    0x1a45dfa3,
    encodeNumber(0x4286, 1),
    encodeNumber(0x42f7, 1),
    encodeNumber(0x42f2, 4),
    encodeNumber(0x42f3, 8),
    encodeText(0x4282, "webm"),
    encodeNumber(0x4287, 4),
    encodeNumber(0x4285, 2),
  );
  return Buffer.concat([fileHeader, encodeEbmlElement(0x18538067, info, tracks, cluster, cues)]);
}

function encodeBlock({ data, time, isKey }: VideoBlock): Buffer {
  const header = Buffer.from([0x81, 0, 0, isKey ? 0x80 : 0]);
  header.writeInt16BE(time, 1);
  return encodeEbmlElement(0xa3, header, data);
}
