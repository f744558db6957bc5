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

/** IDs of the elements in a WebM file, by the names that the format gives them. */
const ELEMENT_IDS = {
  EBML: 0x1a45dfa3,
  EBMLVersion: 0x4286,
  EBMLReadVersion: 0x42f7,
  EBMLMaxIDLength: 0x42f2,
  EBMLMaxSizeLength: 0x42f3,
  DocType: 0x4282,
  DocTypeVersion: 0x4287,
  DocTypeReadVersion: 0x4285,
  Segment: 0x18538067,
  Info: 0x1549a966,
  TimestampScale: 0x2ad7b1,
  Duration: 0x4489,
  MuxingApp: 0x4d80,
  WritingApp: 0x5741,
  Tracks: 0x1654ae6b,
  TrackEntry: 0xae,
  TrackNumber: 0xd7,
  TrackUID: 0x73c5,
  TrackType: 0x83,
  CodecID: 0x86,
  Video: 0xe0,
  PixelWidth: 0xb0,
  PixelHeight: 0xba,
  Cluster: 0x1f43b675,
  Timestamp: 0xe7,
  SimpleBlock: 0xa3,
  Cues: 0x1c53bb6b,
  CuePoint: 0xbb,
  CueTime: 0xb3,
  CueTrackPositions: 0xb7,
  CueTrack: 0xf7,
  CueClusterPosition: 0xf1,
};

type ElementName = keyof typeof ELEMENT_IDS;

const encodeEbmlElement = (name: ElementName, ...content: Uint8Array[]): Buffer => {
  const body = Buffer.concat(content);
  const header = Buffer.alloc(8);
  header.writeBigUInt64BE((1n << 56n) | BigInt(body.length));
  return Buffer.concat([Buffer.from(ELEMENT_IDS[name].toString(16), "hex"), header, body]);
};
const encodeNumber = (name: ElementName, value: number) => {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return encodeEbmlElement(name, bytes);
};
const encodeText = (name: ElementName, value: string) =>
  encodeEbmlElement(name, Buffer.from(value));

/**
 * Creates a WebM file with a VP9 track and no audio. The file has an index, so that players can
 * seek back to the start.
 */
export function createWebM({ width, height, duration, blocks }: EncodedVideo): Buffer {
  const durationBytes = Buffer.alloc(8);
  durationBytes.writeDoubleBE(duration);
  const info = encodeEbmlElement(
    "Info",
    encodeNumber("TimestampScale", 1_000_000),
    encodeEbmlElement("Duration", durationBytes),
    encodeText("MuxingApp", "talvoran"),
    encodeText("WritingApp", "talvoran"),
  );
  const video = encodeEbmlElement(
    "Video",
    encodeNumber("PixelWidth", width),
    encodeNumber("PixelHeight", height),
  );
  const track = [
    encodeNumber("TrackNumber", 1),
    encodeNumber("TrackUID", 1),
    encodeNumber("TrackType", 1),
    encodeText("CodecID", "V_VP9"),
    video,
  ];
  const tracks = encodeEbmlElement("Tracks", encodeEbmlElement("TrackEntry", ...track));
  const cluster = encodeEbmlElement(
    "Cluster",
    encodeNumber("Timestamp", 0),
    ...blocks.map(encodeBlock),
  );
  const position = encodeEbmlElement(
    "CueTrackPositions",
    encodeNumber("CueTrack", 1),
    encodeNumber("CueClusterPosition", info.length + tracks.length),
  );
  const cues = encodeEbmlElement(
    "Cues",
    encodeEbmlElement("CuePoint", encodeNumber("CueTime", 0), position),
  );
  const fileHeader = encodeEbmlElement(
    "EBML",
    encodeNumber("EBMLVersion", 1),
    encodeNumber("EBMLReadVersion", 1),
    encodeNumber("EBMLMaxIDLength", 4),
    encodeNumber("EBMLMaxSizeLength", 8),
    encodeText("DocType", "webm"),
    encodeNumber("DocTypeVersion", 4),
    encodeNumber("DocTypeReadVersion", 2),
  );
  return Buffer.concat([fileHeader, encodeEbmlElement("Segment", info, tracks, cluster, cues)]);
}

function encodeBlock({ data, time, isKey }: VideoBlock): Buffer {
  const header = Buffer.from([0x81, 0, 0, isKey ? 0x80 : 0]);
  header.writeInt16BE(time, 1);
  return encodeEbmlElement("SimpleBlock", header, data);
}
