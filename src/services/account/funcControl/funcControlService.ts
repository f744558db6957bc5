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

/**
 * The metadata fields that the app uses. `data` contains encrypted fields, and `ios` is used only
 * on iOS.
 */
const AppMetadataSchema = v.looseObject({
  data: v.optional(v.string()),
  ios: v.optional(v.looseObject({ latest_version: v.optional(v.string()) })),
});

/** Loads the feature flags from a static file. They are the same for all users. */
export class FuncControlService {
  /** Fetches the feature flags without storing them. */
  async fetchFuncControlInfo(): Promise<FuncControlResult> {
    try {
      // Add a timestamp to bypass caches.
      const url = `${TALVORAN_STATIC_HOST}/mobile/app/metadata.json?t=${Date.now()}`;
      const response = await fetch(url);
      const json: unknown = await response.json();
      if (json === null) return { success: false, data: null, message: "" };
      const metadata = decryptMetadata(json);
      const date = Date.parse(response.headers.get("Date") ?? "");
      // Get the server's time from this response, because there is usually no other one while the
      // user is signed out.
      if (date && metadata.wasEncrypted) securityService.updateServerTime(date);
      return { success: true, data: getFeatureFlags(metadata), message: "" };
    } catch (error) {
      reportFailure("[FuncControlService] Failed to load the feature flags:", error);
      return { success: false, data: null, message: "Failed to check function pulse" };
    }
  }

  getFuncControlInfo(): Promise<FuncControlInfo | null> {
    return sharedStorageService.getItem("funcControlInfo");
  }

  /**
   * Fetches and stores the feature flags. If the request fails, returns null and keeps the stored
   * flags.
   */
  async refreshFuncControlInfo(): Promise<FuncControlInfo | null> {
    const { data } = await this.fetchFuncControlInfo();
    if (data) await sharedStorageService.setItem("funcControlInfo", data);
    return data;
  }
}

interface DecryptedMetadata extends v.InferOutput<typeof AppMetadataSchema> {
  /**
   * Whether the document was encrypted with the app's key. An unencrypted document isn't
   * trustworthy, because anyone on the network could have sent it.
   */
  wasEncrypted: boolean;
}

function decryptMetadata(json: unknown): DecryptedMetadata {
  const { data, ...metadata } = v.parse(AppMetadataSchema, json);
  const wasEncrypted = data !== undefined;
  const decryptedData = wasEncrypted ? aesJsonDecrypt(data, TALVORAN_METADATA_AES_KEY) : {};
  return {
    ...v.parse(AppMetadataSchema, { ...metadata, ...(decryptedData as object) }),
    wasEncrypted,
  };
}

function getFeatureFlags({ ios }: DecryptedMetadata): FuncControlInfo {
  if (!IS_IOS) return {};
  if (TALVORAN_BUILD_ENV !== "prod" || IS_TALVORAN_DEBUG) return { jumpBackEnabled: true };
  const { appVersion } = DeviceInfoModule.getConstants();
  const latestVersion = ios?.latest_version;
  // Disable the feature in versions that are newer than the published one, because they are still
  // in app review.
  return { jumpBackEnabled: !latestVersion || !stringIsVersionLessThan(latestVersion, appVersion) };
}

export const funcControlService = new FuncControlService();
