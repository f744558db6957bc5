import { reportFailure, reportMessage } from "../../foundation/errorReporting";
import { DeviceInfoModule as NativeDeviceInfoModule } from "../../foundation/native/DeviceInfoModule";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { uuidV4 } from "../../foundation/uuid";

let deviceIdPromise: Promise<string> | undefined;

/**
 * Reads information about the device. If the operating system provides no device ID, creates and
 * stores one.
 */
export const DeviceInfoModule = {
  getDeviceInfo: () => NativeDeviceInfoModule.getDeviceInfo(),

  /** Reads the ID only once for all callers. After an error, the next call tries again. */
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
  // Read the ID again, because the other app may have stored a different one at the same time. Both
  // apps must use the same ID.
  return (await readStoredId()) || id;
}

async function readStoredId(): Promise<string | null> {
  const id: unknown = await sharedStorageService.getItem("TALVORAN_DEVICE_ID");
  return typeof id === "string" ? id : null;
}
