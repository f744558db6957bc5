import type { KeyObject } from "node:crypto";
import { aesJsonDecrypt, openEnvelope } from "./crypto";
import { isRecord, type JsonRecord } from "./json";

/** A report comes in an envelope, or as a text sealed with the default key. */
export function openTelemetry(
  info: unknown,
  privateKey: KeyObject,
  defaultKey: string,
): JsonRecord | null {
  try {
    const report = isRecord(info)
      ? openEnvelope(info, privateKey)
      : aesJsonDecrypt(String(info), defaultKey);
    return isRecord(report) ? report : null;
  } catch {
    return null;
  }
}
