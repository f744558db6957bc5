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
import { securityService } from "../../api/securityService";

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
      const reply = await fetch(url);
      const plain: unknown = await reply.json();
      if (plain === null) return { success: false, data: null, message: "" };
      const document = open(plain);
      const date = Date.parse(reply.headers.get("Date") ?? "");
      // Nothing else tells the time to whoever is not signed in.
      if (date && document.isSealed) securityService.updateServerTime(date);
      return { success: true, data: switchesOf(document), message: "" };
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

interface OpenDocument extends v.InferOutput<typeof Metadata> {
  /** Only the makers can have written it; anybody in between could answer with a plain one. */
  isSealed: boolean;
}

function open(plain: unknown): OpenDocument {
  const { data, ...metadata } = v.parse(Metadata, plain);
  const isSealed = data !== undefined;
  const sealed = isSealed ? aesJsonDecrypt(data, TALVORAN_METADATA_AES_KEY) : {};
  return { ...v.parse(Metadata, { ...metadata, ...(sealed as object) }), isSealed };
}

function switchesOf({ ios }: OpenDocument): FuncControlInfo {
  if (!IS_IOS) return {};
  if (TALVORAN_BUILD_ENV !== "prod" || IS_TALVORAN_DEBUG) return { jumpBackEnabled: true };
  const { appVersion } = DeviceInfoModule.getConstants();
  const latest = ios?.latest_version;
  // A version that is still being reviewed does without.
  return { jumpBackEnabled: !latest || !stringIsVersionLessThan(latest, appVersion) };
}

export const funcControlService = new FuncControlService();
