import { randomBytes } from "node:crypto";

/** Ogg counts Opus in samples at 48 kHz, whatever rate was recorded. */
export const PACKET_LENGTH = 960;

const FIRST = 2;
const LAST = 4;
/** Half a second: so much is lost at most when the process dies. */
const PACKETS_PER_PAGE = 25;
/** Makes the shortest clip larger than what readers take for an unfinished file. */
const PADDING = 512;

/** One Opus stream as the pages of an Ogg file (RFC 3533, RFC 7845). */
export class OggOpusStream {
  readonly #serial = randomBytes(4);
  #pages = 0;
  #packets = 0;
  #waiting: Uint8Array[] = [];

  /** A player drops the first `preSkip` samples that the decoder gives it. */
  constructor(private readonly preSkip: number) {}

  header(): Buffer {
    const head = Buffer.alloc(19);
    head.write("OpusHead");
    head.writeUInt8(1, 8); // version
    head.writeUInt8(1, 9); // channels
    head.writeUInt16LE(this.preSkip, 10);
    head.writeUInt32LE(16_000, 12); // the rate that was recorded
    const vendor = "Talvoran phone";
    const tags = Buffer.alloc(8 + 4 + vendor.length + 4 + PADDING);
    tags.write("OpusTags");
    tags.writeUInt32LE(vendor.length, 8);
    tags.write(vendor, 12);
    return Buffer.concat([this.#page([head], 0, FIRST), this.#page([tags], 0)]);
  }

  /** Takes a packet and gives the page that it completes, if any. */
  add(packet: Uint8Array): Buffer | null {
    // The newest packet always waits: the last page must hold one.
    const full = this.#waiting.length === PACKETS_PER_PAGE;
    const page = full ? this.#page(this.#take(), this.#packets * PACKET_LENGTH) : null;
    this.#waiting.push(packet);
    this.#packets++;
    return page;
  }

  /** The last page; the sound ends after `length` samples, wherever its last packet ends. */
  end(length: number): Buffer {
    return this.#page(this.#take(), this.preSkip + length, LAST);
  }

  #take(): Uint8Array[] {
    return this.#waiting.splice(0);
  }

  #page(packets: Uint8Array[], position: number, kind = 0): Buffer {
    // A packet's length is a row of 255s and a smaller number, which may be 0.
    const lengths = packets.flatMap(({ length }) => [
      ...new Array<number>(Math.floor(length / 255)).fill(255),
      length % 255,
    ]);
    const head = Buffer.alloc(27);
    head.write("OggS");
    head.writeUInt8(kind, 5);
    head.writeBigUInt64LE(BigInt(position), 6);
    head.set(this.#serial, 14);
    head.writeUInt32LE(this.#pages++, 18);
    head.writeUInt8(lengths.length, 26);
    const page = Buffer.concat([head, Uint8Array.from(lengths), ...packets]);
    page.writeUInt32LE(checksum(page), 22);
    return page;
  }
}

const POLYNOMIAL = 0x04c11db7;
const table = Uint32Array.from({ length: 256 }, (_, byte) => {
  let value = byte << 24;
  for (let bit = 0; bit < 8; bit++) value = (value << 1) ^ (value < 0 ? POLYNOMIAL : 0);
  return value;
});

function checksum(bytes: Uint8Array): number {
  let sum = 0;
  for (const byte of bytes) sum = (sum << 8) ^ (table[(sum >>> 24) ^ byte] as number);
  return sum >>> 0;
}
