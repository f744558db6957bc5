/**
 * Encoding of the messages between the page and the Node process: JSON, followed by binary data.
 *
 * A packet consists of the length of the JSON text (4 bytes), the JSON text, and all byte arrays.
 * In the JSON text, a `BytesReference` replaces each byte array.
 */

interface BytesReference {
  $bytes: [start: number, length: number];
}

export function encodePacket(message: unknown): Uint8Array<ArrayBuffer> {
  const byteArrays: Uint8Array[] = [];
  let byteCount = 0;
  const jsonText = JSON.stringify(message, (_, value) => {
    if (!(value instanceof Uint8Array)) return value;
    byteArrays.push(value);
    byteCount += value.length;
    return { $bytes: [byteCount - value.length, value.length] } satisfies BytesReference;
  });
  const jsonBytes = new TextEncoder().encode(jsonText);
  const packet = new Uint8Array(4 + jsonBytes.length + byteCount);
  new DataView(packet.buffer).setUint32(0, jsonBytes.length);
  packet.set(jsonBytes, 4);
  let offset = 4 + jsonBytes.length;
  for (const byteArray of byteArrays) {
    packet.set(byteArray, offset);
    offset += byteArray.length;
  }
  return packet;
}

export function decodePacket(packet: Uint8Array): unknown {
  const jsonLength = new DataView(packet.buffer, packet.byteOffset, packet.byteLength).getUint32(0);
  const attachedBytes = packet.subarray(4 + jsonLength);
  const json = new TextDecoder().decode(packet.subarray(4, 4 + jsonLength));
  // Search for references instead of attached bytes, because an empty byte array has a reference
  // but no bytes.
  if (!json.includes('"$bytes"')) return JSON.parse(json);
  return JSON.parse(json, (_, value) => {
    const reference = (value as BytesReference | null)?.$bytes;
    return reference ? attachedBytes.slice(reference[0], reference[0] + reference[1]) : value;
  });
}

/** Messages from the page to the Node process. */
export type MessageToProcess =
  | { type: "connect"; runtimeId: number; app: "main" | "keyboard" }
  | { type: "disconnect"; runtimeId: number }
  | { type: "reset"; forNewUser: boolean }
  | {
      type: "call";
      id: number;
      runtimeId: number;
      module: string;
      operation: string;
      args: unknown[];
    };

/** Messages from the Node process to the page. */
export type MessageToPage =
  | {
      type: "hello";
      deviceId: string;
      architecture: string;
      processorCount: number;
      moduleConstants: Record<string, Record<string, unknown>>;
      isForNewUser: boolean;
    }
  | { type: "answer"; id: number; value?: unknown; error?: string }
  | { type: "event"; runtimeId: number; event: string; payload: unknown }
  | { type: "reload" };

/**
 * WebSocket close code that tells a page that its simulated phone has been opened in another tab.
 */
export const OPENED_IN_OTHER_TAB_CLOSE_CODE = 4001;
