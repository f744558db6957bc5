/**
 * Messages of the phone's socket: JSON, with the bytes behind it. A packet is the
 * length of the JSON text (4 bytes), the text, then the byte arrays it names.
 */

interface BytesMark {
  $bytes: [start: number, length: number];
}

export function encodePacket(message: unknown): Uint8Array<ArrayBuffer> {
  const parts: Uint8Array[] = [];
  let size = 0;
  const text = JSON.stringify(message, (_, value) => {
    if (!(value instanceof Uint8Array)) return value;
    parts.push(value);
    size += value.length;
    return { $bytes: [size - value.length, value.length] } satisfies BytesMark;
  });
  const json = new TextEncoder().encode(text);
  const packet = new Uint8Array(4 + json.length + size);
  new DataView(packet.buffer).setUint32(0, json.length);
  packet.set(json, 4);
  let position = 4 + json.length;
  for (const part of parts) {
    packet.set(part, position);
    position += part.length;
  }
  return packet;
}

export function decodePacket(packet: Uint8Array): unknown {
  const length = new DataView(packet.buffer, packet.byteOffset, packet.byteLength).getUint32(0);
  const bytes = packet.subarray(4 + length);
  const json = new TextDecoder().decode(packet.subarray(4, 4 + length));
  // An empty file has bytes too, only none of them.
  if (!json.includes('"$bytes"')) return JSON.parse(json);
  return JSON.parse(json, (_, value) => {
    const mark = (value as BytesMark | null)?.$bytes;
    return mark ? bytes.slice(mark[0], mark[0] + mark[1]) : value;
  });
}

/** From the page to the phone's process. */
export type ToProcess =
  | { type: "connect"; runtime: number; app: "main" | "keyboard" }
  | { type: "disconnect"; runtime: number }
  | { type: "reset"; forNewcomer: boolean }
  | {
      type: "call";
      id: number;
      runtime: number;
      module: string;
      operation: string;
      args: unknown[];
    };

/** From the phone's process to the page. */
export type ToPage =
  | {
      type: "hello";
      deviceId: string;
      architecture: string;
      processorCount: number;
      modules: Record<string, Record<string, unknown>>;
      isNewcomers: boolean;
    }
  | { type: "answer"; id: number; value?: unknown; error?: string }
  | { type: "event"; runtime: number; event: string; payload: unknown }
  | { type: "reload" };

/** Close code for a page whose phone has been opened again elsewhere. */
export const OPENED_ELSEWHERE = 4001;
