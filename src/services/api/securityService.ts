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

/** The time in the server's last response, and when that response arrived. */
const useLastServerTime = create<{ time: number; receivedAt: number } | null>()(() => null);

/**
 * Hook for `isClockTrusted()`. Re-renders the component when a response from the server changes the
 * result, possibly long after launch.
 */
export const useIsClockTrusted = (): boolean =>
  useLastServerTime(() => securityService.isClockTrusted());

/**
 * Signs requests. Also tracks the server's clock, because the server rejects signatures whose
 * timestamp is off.
 */
export class SecurityService {
  /**
   * Stores the server's time from a response. Call this only if the response is known to come from
   * the server.
   */
  updateServerTime(time: number): void {
    // Ignore invalid times. Otherwise, new dictations would get a wrong date.
    if (time > 0) useLastServerTime.setState({ time, receivedAt: performance.now() });
  }

  /**
   * Returns whether the device's clock differs from the server's by less than a day. Returns false
   * until the server has responded.
   */
  isClockTrusted(): boolean {
    return (
      useLastServerTime.getState() !== null && Math.abs(this.#getServerOffsetMs()) < TIME_UNITS.DAY
    );
  }

  /**
   * Returns the device's time, or the server's time if the device's clock is off by at least a day.
   * If the last response from the server isn't recent, the limit is 100 days, because the server's
   * time is then inaccurate: `performance.now()` may stop while the device sleeps.
   */
  getTrustedTime(hasRecentServerTime = true): number {
    const offsetMs = this.#getServerOffsetMs();
    const toleranceMs = (hasRecentServerTime ? 1 : 100) * TIME_UNITS.DAY;
    return Date.now() + (Math.abs(offsetMs) < toleranceMs ? 0 : Math.round(offsetMs));
  }

  /**
   * Returns how many milliseconds the server's clock is ahead of the device's clock, or 0 if the
   * server's time is unknown.
   */
  #getServerOffsetMs(): number {
    const lastServerTime = useLastServerTime.getState();
    return lastServerTime
      ? lastServerTime.time + performance.now() - lastServerTime.receivedAt - Date.now()
      : 0;
  }

  /**
   * Returns the request's headers, including its signature. Never rejects: if the signature can't
   * be created, the request is sent without it, and the server responds with an error.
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
      reportFailure("[SecurityService] A request is sent without a signature:", error);
    }
    return headers;
  }

  /** Returns the device's time, corrected by the stored difference from the server's clock. */
  async getAPIFetchTimestamp(): Promise<number> {
    return Date.now() + (await this.getAPIFetchTimeDiff());
  }

  /**
   * Returns how many milliseconds the server's clock is ahead of the device's clock, or 0 if this
   * is unknown.
   */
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

/**
 * Returns the signature for a request. It covers the time, the path, the user's ID and the app's
 * version.
 */
export function signRequest(time: number, path: string, userId = ""): string {
  const text = [time, SHORT_APP_VERSION, path, userId].join(":");
  return sha1Encrypt(text, `${time}:${TALVORAN_API_SM3_HASH_KEY}`);
}

export const securityService = new SecurityService();
