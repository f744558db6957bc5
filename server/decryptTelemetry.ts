import type { KeyObject } from "node:crypto";
import { aesJsonDecrypt, decryptEnvelope } from "./crypto";
import { isRecord, type JsonRecord } from "./json";

/** A report comes in an envelope, or as a text sealed with the default key. */
export function decryptTelemetry(
  encryptedReport: unknown,
  privateKey: KeyObject,
  defaultKey: string,
): JsonRecord | null {
  try {
    const report = isRecord(encryptedReport)
      ? decryptEnvelope(encryptedReport, privateKey)
      : aesJsonDecrypt(String(encryptedReport), defaultKey);
    return isRecord(report) ? report : null;
  } catch {
    return null;
  }
}
