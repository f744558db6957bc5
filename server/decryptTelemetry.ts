import type { KeyObject } from "node:crypto";
import { aesJsonDecrypt, decryptEnvelope } from "./crypto";
import { isRecord, type JsonRecord } from "./json";

/**
 * Decrypts a telemetry report: either an envelope (see `decryptEnvelope`) or a string that is
 * encrypted with the default key. Returns null if the report can't be read.
 */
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
