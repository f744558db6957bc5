import { reportFailure, reportMessage } from "../../foundation/errorReporting";
import { DeviceInfoModule as NativeDeviceInfoModule } from "../../foundation/native/DeviceInfoModule";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { uuidV4 } from "../../foundation/uuid";

let deviceIdPromise: Promise<string> | undefined;

/** The phone's module, with an id also for phones that tell none. */
export const DeviceInfoModule = {
  getDeviceInfo: () => NativeDeviceInfoModule.getDeviceInfo(),

  /** Found once; callers share the search. A failed one is forgotten. */
  getDeviceId(): Promise<string> {
    deviceIdPromise ??= resolveDeviceId().catch((error) => {
      deviceIdPromise = undefined;
      throw error;
    });
    return deviceIdPromise;
  },
};

async function resolveDeviceId(): Promise<string> {
  try {
    const id: unknown = await NativeDeviceInfoModule.getDeviceId();
    if (typeof id === "string" && id.trim()) return id;
  } catch (error) {
    reportFailure("[device-info] Native getDeviceId failed, fallback sharedStorage", error);
  }
  const storedId = await readStoredId();
  if (storedId) return storedId;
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
