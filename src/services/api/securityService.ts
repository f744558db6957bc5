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
  PAYLOAD_FIELDS,
  PAYLOAD_HEADER,
  TIME_DIFF_KEY,
  UNKNOWN_BROWSER,
} from "../../foundation/protocol";
import { localStorageService } from "../../foundation/storage/localStorageService";
import { aesJsonEncrypt } from "./aesJson";
import type { ApiRequestOptions } from "./apiTypes";
import { DeviceInfoModule } from "./DeviceInfoModule";
import { getCurrentDomainHost } from "./getCurrentDomainHost";
import { sha1Encrypt } from "./sha1Encrypt";

const TIME_DIFF = convertHexToString(TIME_DIFF_KEY) as "TALVORAN_API_FETCH_TIME_DIFF";

/** What the server has last told, and when that was. */
const useHeard = create<{ time: number; at: number } | null>()(() => null);

/** Follows `isClockTrusted`, which may first hold long after the app's start. */
export const useIsClockTrusted = (): boolean => useHeard(() => securityService.isClockTrusted());

/** Signs requests, and keeps the time by the server's clock: it refuses signatures of another. */
export class SecurityService {
  /** Every answer brings the server's time. What somebody in between has sent does not count. */
  updateServerTime(time: number): void {
    // Nor does a time that is none, by which dictations would be dated.
    if (time > 0) useHeard.setState({ time, at: performance.now() });
  }

  /** Whether the phone's date can be relied on: the server has told its time, and it is the same day. */
  isClockTrusted(): boolean {
    return useHeard.getState() !== null && Math.abs(this.#aheadOfPhone()) < TIME_UNITS.DAY;
  }

  /**
   * The phone's time; the server's as long as the phone's date is wrong. While a phone
   * sleeps our count may stand still: without a fresh answer only months tell that.
   */
  getTime(isAnswerFresh = true): number {
    const ahead = this.#aheadOfPhone();
    const tolerance = (isAnswerFresh ? 1 : 100) * TIME_UNITS.DAY;
    return Date.now() + (Math.abs(ahead) < tolerance ? 0 : Math.round(ahead));
  }

  /** By how much the server's clock is ahead, as far as it is known. */
  #aheadOfPhone(): number {
    const heard = useHeard.getState();
    return heard ? heard.time + performance.now() - heard.at - Date.now() : 0;
  }

  /**
   * The headers that a request goes out with: its own, and the proof of who has
   * built it and when. Never fails: the server tells what is missing.
   */
  async getAPIEncryptHeaders(
    address: string,
    options: ApiRequestOptions,
    clientPath = "",
  ): Promise<Headers> {
    const isForm = options.body instanceof FormData;
    const headers = new Headers({
      "Content-Type": isForm ? "multipart/form-data" : "application/json",
    });
    new Headers(options.headers).forEach((value, name) => {
      headers.set(name, value);
    });
    try {
      const time = await this.getAPIFetchTimestamp();
      const path = new URL(address).pathname.replace(/\/$/, "");
      for (const header of [BROWSER_NAME_HEADER, BROWSER_VERSION_HEADER, BROWSER_MAJOR_HEADER]) {
        headers.set(convertHexToString(header), convertHexToString(UNKNOWN_BROWSER));
      }
      headers.set(convertHexToString(APP_VERSION_HEADER), SHORT_VERSION);
      const fields = [
        [PAYLOAD_FIELDS.BUILD_ENV, TALVORAN_BUILD_ENV],
        [PAYLOAD_FIELDS.CLIENT_DOMAIN, getCurrentDomainHost(clientPath)],
        [PAYLOAD_FIELDS.CLIENT_PATH, clientPath],
        [PAYLOAD_FIELDS.RANDOM, String(100_000 + Math.floor(Math.random() * 900_000))],
        [PAYLOAD_FIELDS.REQ_TIME, time],
        [PAYLOAD_FIELDS.SIGNATURE, sign(time, path, options.extraData?.authInfo?.userId)],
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
    return (await localStorageService.getItem(TIME_DIFF)) || 0;
  }

  async setAPIFetchTimeDiff(offset: number): Promise<void> {
    await localStorageService.setItem(TIME_DIFF, offset);
  }

  async setAPIFetchTimeDiffByServerTime(serverTime: number): Promise<void> {
    this.updateServerTime(serverTime);
    await this.setAPIFetchTimeDiff(serverTime > 0 ? serverTime - Date.now() : 0);
  }
}

export const SHORT_VERSION = TALVORAN_APP_VERSION.split("-")[0] ?? "";

/** Binds the time, the version, the path and the user together. */
export function sign(time: number, path: string, userId = ""): string {
  const text = [time, SHORT_VERSION, path, userId].join(":");
  return sha1Encrypt(text, `${time}:${TALVORAN_API_SM3_HASH_KEY}`);
}

export const securityService = new SecurityService();
