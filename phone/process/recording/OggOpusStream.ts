import { randomBytes } from "node:crypto";

/**
 * Number of samples in a packet of 20 ms. Ogg always counts Opus samples at 48 kHz, even if the
 * recording has another sample rate.
 */
export const OGG_SAMPLES_PER_PACKET = 960;

const FIRST_PAGE_FLAG = 2;
const LAST_PAGE_FLAG = 4;
/**
 * A page contains half a second of audio, which is about how much is lost if the process is killed.
 */
const PACKETS_PER_PAGE = 25;
/** Padding that makes every clip larger than 500 bytes, because the apps ignore smaller clips. */
const HEADER_PADDING_BYTES = 512;

/** Converts an Opus stream to the pages of an Ogg file (RFC 3533, RFC 7845). */
export class OggOpusStream {
  readonly #serial = randomBytes(4);
  #pageCount = 0;
  #packetCount = 0;
  #pendingPackets: Uint8Array[] = [];

  /** `preSkip` is the number of samples that the player skips at the beginning. */
  constructor(private readonly preSkip: number) {}

  createHeader(): Buffer {
    const idHeader = Buffer.alloc(19);
    idHeader.write("OpusHead");
    idHeader.writeUInt8(1, 8); // version
    idHeader.writeUInt8(1, 9); // channels
    idHeader.writeUInt16LE(this.preSkip, 10);
    idHeader.writeUInt32LE(16_000, 12); // sample rate of the recording
    const vendor = "Talvoran phone";
    const tags = Buffer.alloc(8 + 4 + vendor.length + 4 + HEADER_PADDING_BYTES);
    tags.write("OpusTags");
    tags.writeUInt32LE(vendor.length, 8);
    tags.write(vendor, 12);
    return Buffer.concat([
      this.#createPage([idHeader], 0, FIRST_PAGE_FLAG),
      this.#createPage([tags], 0),
    ]);
  }

  /** Adds a packet. If the previous packets fill a page, returns that page. */
  addPacket(packet: Uint8Array): Buffer | null {
    // Don't put the newest packet on this page, because the last page must contain at least one
    // packet.
    const isPageFull = this.#pendingPackets.length === PACKETS_PER_PAGE;
    const page = isPageFull
      ? this.#createPage(this.#takePendingPackets(), this.#packetCount * OGG_SAMPLES_PER_PACKET)
      : null;
    this.#pendingPackets.push(packet);
    this.#packetCount++;
    return page;
  }

  /**
   * Returns the last page. The audio ends after `sampleCount` samples, even if the last packet is
   * longer.
   */
  createLastPage(sampleCount: number): Buffer {
    return this.#createPage(this.#takePendingPackets(), this.preSkip + sampleCount, LAST_PAGE_FLAG);
  }

  #takePendingPackets(): Uint8Array[] {
    return this.#pendingPackets.splice(0);
  }

  #createPage(packets: Uint8Array[], position: number, flags = 0): Buffer {
    // Ogg stores the length of a packet as a sum of bytes: as many 255s as fit, and then the
    // remainder, which may be 0.
    const segmentLengths = packets.flatMap(({ length }) => [
      ...new Array<number>(Math.floor(length / 255)).fill(255),
      length % 255,
    ]);
    const pageHeader = Buffer.alloc(27);
    pageHeader.write("OggS");
    pageHeader.writeUInt8(flags, 5);
    pageHeader.writeBigUInt64LE(BigInt(position), 6);
    pageHeader.set(this.#serial, 14);
    pageHeader.writeUInt32LE(this.#pageCount++, 18);
    pageHeader.writeUInt8(segmentLengths.length, 26);
    const page = Buffer.concat([pageHeader, Uint8Array.from(segmentLengths), ...packets]);
    page.writeUInt32LE(calculateChecksum(page), 22);
    return page;
  }
}

const CRC_POLYNOMIAL = 0x04c11db7;
const CRC_TABLE = Uint32Array.from({ length: 256 }, (_, byte) => {
  let value = byte << 24;
  for (let bit = 0; bit < 8; bit++) value = (value << 1) ^ (value < 0 ? CRC_POLYNOMIAL : 0);
  return value;
});

function calculateChecksum(bytes: Uint8Array): number {
  let sum = 0;
  for (const byte of bytes) sum = (sum << 8) ^ (CRC_TABLE[(sum >>> 24) ^ byte] as number);
  return sum >>> 0;
}
