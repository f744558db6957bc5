import * as v from "valibot";
import {
  IS_TALVORAN_DEBUG,
  TALVORAN_BUILD_ENV,
  TALVORAN_METADATA_AES_KEY,
  TALVORAN_STATIC_HOST,
} from "../../../foundation/configConstants";
import { reportFailure } from "../../../foundation/errorReporting";
import { DeviceInfoModule } from "../../../foundation/native/DeviceInfoModule";
import { fetch } from "../../../foundation/native/network";
import type { FuncControlInfo } from "../../../foundation/native/stored/FuncControlInfo";
import { IS_IOS } from "../../../foundation/platformConstants";
import { sharedStorageService } from "../../../foundation/storage/sharedStorageService";
import { stringIsVersionLessThan } from "../../../foundation/text/stringIsVersionLessThan";
import { aesJsonDecrypt } from "../../api/aesJson";

export interface FuncControlResult {
  success: boolean;
  data: FuncControlInfo | null;
  message: string;
}

/** Only iOS reads of it: everything else passes. */
const Metadata = v.looseObject({
  data: v.optional(v.string()),
  ios: v.optional(v.looseObject({ latest_version: v.optional(v.string()) })),
});

/** What the makers switch on and off, for everybody alike and without the server's API. */
export class FuncControlService {
  /** Stores nothing. */
  async fetchFuncControlInfo(): Promise<FuncControlResult> {
    try {
      // The time keeps caches from answering.
      const url = `${TALVORAN_STATIC_HOST}/mobile/app/metadata.json?t=${Date.now()}`;
      const plain: unknown = await (await fetch(url)).json();
      if (plain === null) return { success: false, data: null, message: "" };
      return { success: true, data: switchesOf(plain), message: "" };
    } catch (error) {
      reportFailure("[FuncControlService] The switches cannot be read:", error);
      return { success: false, data: null, message: "Failed to check function pulse" };
    }
  }

  getFuncControlInfo(): Promise<FuncControlInfo | null> {
    return sharedStorageService.getItem("funcControlInfo");
  }

  /** Null without an answer; what is stored then stays. */
  async refreshFuncControlInfo(): Promise<FuncControlInfo | null> {
    const { data } = await this.fetchFuncControlInfo();
    if (data) await sharedStorageService.setItem("funcControlInfo", data);
    return data;
  }
}

function switchesOf(plain: unknown): FuncControlInfo {
  const { data, ...metadata } = v.parse(Metadata, plain);
  const sealed = data === undefined ? {} : aesJsonDecrypt(data, TALVORAN_METADATA_AES_KEY);
  const { ios } = v.parse(Metadata, { ...metadata, ...(sealed as object) });
  if (!IS_IOS) return {};
  if (TALVORAN_BUILD_ENV !== "prod" || IS_TALVORAN_DEBUG) return { jumpBackEnabled: true };
  const { appVersion } = DeviceInfoModule.getConstants();
  const latest = ios?.latest_version;
  // A version that is still being reviewed does without.
  return { jumpBackEnabled: !latest || !stringIsVersionLessThan(latest, appVersion) };
}

export const funcControlService = new FuncControlService();
