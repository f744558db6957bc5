import { reportFailure, reportMessage } from "../../foundation/errorReporting";
import { DeviceInfoModule as Phone } from "../../foundation/native/DeviceInfoModule";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { uuidV4 } from "../../foundation/uuid";

let deviceId: Promise<string> | undefined;

/** The phone's module, with an id also for phones that tell none. */
export const DeviceInfoModule = {
  getDeviceInfo: () => Phone.getDeviceInfo(),

  /** Found once; callers share the search. A failed one is forgotten. */
  getDeviceId(): Promise<string> {
    deviceId ??= findDeviceId().catch((error) => {
      deviceId = undefined;
      throw error;
    });
    return deviceId;
  },
};

async function findDeviceId(): Promise<string> {
  try {
    const id: unknown = await Phone.getDeviceId();
    if (typeof id === "string" && id.trim()) return id;
  } catch (error) {
    reportFailure("[device-info] Native getDeviceId failed, fallback sharedStorage", error);
  }
  const stored = await readStoredId();
  if (stored) return stored;
  reportMessage("[device-info] Shared storage deviceId missing, generating uuid");
  const id = uuidV4();
  await sharedStorageService.setItem("TALVORAN_DEVICE_ID", id);
  // The other app may have been about to do the same: both take what is stored now.
  return (await readStoredId()) || id;
}

async function readStoredId(): Promise<string | null> {
  const id: unknown = await sharedStorageService.getItem("TALVORAN_DEVICE_ID");
  return typeof id === "string" ? id : null;
}
