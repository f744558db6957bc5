import { create } from "zustand";
import { convertHexToString } from "../../foundation/appConstants";
import {
  TALVORAN_API_AES_KEY,
  TALVORAN_API_SM3_HASH_KEY,
  TALVORAN_APP_VERSION,
  TALVORAN_BUILD_ENV,
  TIME_UNITS,
} from "../../foundation/configConstants";
import { reportFailure } from "../../foundation/errorReporting";
import { FormData } from "../../foundation/native/network";
import {
  APP_VERSION_HEADER,
  BROWSER_MAJOR_HEADER,
  BROWSER_NAME_HEADER,
  BROWSER_VERSION_HEADER,
  CLOCK_OFFSET_STORAGE_KEY,
  PAYLOAD_FIELDS,
  PAYLOAD_HEADER,
  UNKNOWN_BROWSER,
} from "../../foundation/protocol";
import { localStorageService } from "../../foundation/storage/localStorageService";
import { aesJsonEncrypt } from "./aesJson";
import type { ApiRequestOptions } from "./apiTypes";
import { DeviceInfoModule } from "./DeviceInfoModule";
import { getCurrentDomainHost } from "./getCurrentDomainHost";
import { sha1Encrypt } from "./sha1Encrypt";

const TIME_DIFF_STORAGE_KEY = convertHexToString(
  CLOCK_OFFSET_STORAGE_KEY,
) as "TALVORAN_API_FETCH_TIME_DIFF";

/** What the server has last told, and when that was. */
const useLastServerTime = create<{ time: number; receivedAt: number } | null>()(() => null);

/** Follows `isClockTrusted`, which may first hold long after the app's start. */
export const useIsClockTrusted = (): boolean =>
  useLastServerTime(() => securityService.isClockTrusted());

/** Signs requests, and keeps the time by the server's clock: it refuses signatures of another. */
export class SecurityService {
  /** Every answer brings the server's time. What somebody in between has sent does not count. */
  updateServerTime(time: number): void {
    // Nor does a time that is none, by which dictations would be dated.
    if (time > 0) useLastServerTime.setState({ time, receivedAt: performance.now() });
  }

  /** Whether the phone's date can be relied on: the server has told its time, and it is the same day. */
  isClockTrusted(): boolean {
    return (
      useLastServerTime.getState() !== null && Math.abs(this.#getServerOffsetMs()) < TIME_UNITS.DAY
    );
  }

  /**
   * The phone's time; the server's as long as the phone's date is wrong. While a phone
   * sleeps our count may stand still: without a fresh answer only months tell that.
   */
  getTrustedTime(hasRecentServerTime = true): number {
    const offsetMs = this.#getServerOffsetMs();
    const toleranceMs = (hasRecentServerTime ? 1 : 100) * TIME_UNITS.DAY;
    return Date.now() + (Math.abs(offsetMs) < toleranceMs ? 0 : Math.round(offsetMs));
  }

  /** By how much the server's clock is ahead, as far as it is known. */
  #getServerOffsetMs(): number {
    const lastServerTime = useLastServerTime.getState();
    return lastServerTime
      ? lastServerTime.time + performance.now() - lastServerTime.receivedAt - Date.now()
      : 0;
  }

  /**
   * The headers that a request goes out with: its own, and the proof of who has
   * built it and when. Never fails: the server tells what is missing.
   */
  async getAPIEncryptHeaders(
    url: string,
    options: ApiRequestOptions,
    clientPath = "",
  ): Promise<Headers> {
    const isFormData = options.body instanceof FormData;
    const headers = new Headers({
      "Content-Type": isFormData ? "multipart/form-data" : "application/json",
    });
    new Headers(options.headers).forEach((value, name) => {
      headers.set(name, value);
    });
    try {
      const time = await this.getAPIFetchTimestamp();
      const path = new URL(url).pathname.replace(/\/$/, "");
      for (const header of [BROWSER_NAME_HEADER, BROWSER_VERSION_HEADER, BROWSER_MAJOR_HEADER]) {
        headers.set(convertHexToString(header), convertHexToString(UNKNOWN_BROWSER));
      }
      headers.set(convertHexToString(APP_VERSION_HEADER), SHORT_APP_VERSION);
      const fields = [
        [PAYLOAD_FIELDS.BUILD_ENV, TALVORAN_BUILD_ENV],
        [PAYLOAD_FIELDS.CLIENT_DOMAIN, getCurrentDomainHost(clientPath)],
        [PAYLOAD_FIELDS.CLIENT_PATH, clientPath],
        [PAYLOAD_FIELDS.RANDOM, String(100_000 + Math.floor(Math.random() * 900_000))],
        [PAYLOAD_FIELDS.REQ_TIME, time],
        [PAYLOAD_FIELDS.SIGNATURE, signRequest(time, path, options.extraData?.authInfo?.userId)],
        [PAYLOAD_FIELDS.DEVICE_ID, await DeviceInfoModule.getDeviceId()],
      ] as const;
      const payload = {
        ...Object.fromEntries(fields.map(([name, value]) => [convertHexToString(name), value])),
        [PAYLOAD_FIELDS.CLIENT_MARKER]: { a: "" },
      };
      headers.set(
        convertHexToString(PAYLOAD_HEADER),
        aesJsonEncrypt(payload, TALVORAN_API_AES_KEY),
      );
    } catch (error) {
      reportFailure("[SecurityService] A request goes out without its signature:", error);
    }
    return headers;
  }

  /** The phone's time, corrected to the server's. */
  async getAPIFetchTimestamp(): Promise<number> {
    return Date.now() + (await this.getAPIFetchTimeDiff());
  }

  /** How far the server's clock is ahead, in milliseconds; 0 until it has told its time. */
  async getAPIFetchTimeDiff(): Promise<number> {
    return (await localStorageService.getItem(TIME_DIFF_STORAGE_KEY)) || 0;
  }

  async setAPIFetchTimeDiff(offset: number): Promise<void> {
    await localStorageService.setItem(TIME_DIFF_STORAGE_KEY, offset);
  }

  async setAPIFetchTimeDiffByServerTime(serverTime: number): Promise<void> {
    this.updateServerTime(serverTime);
    await this.setAPIFetchTimeDiff(serverTime > 0 ? serverTime - Date.now() : 0);
  }
}

export const SHORT_APP_VERSION = TALVORAN_APP_VERSION.split("-")[0] ?? "";

/** Binds the time, the version, the path and the user together. */
export function signRequest(time: number, path: string, userId = ""): string {
  const text = [time, SHORT_APP_VERSION, path, userId].join(":");
  return sha1Encrypt(text, `${time}:${TALVORAN_API_SM3_HASH_KEY}`);
}

export const securityService = new SecurityService();
