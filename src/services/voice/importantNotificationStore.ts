import { create } from "zustand";
import { DeviceInfoModule } from "../../foundation/native/DeviceInfoModule";
import type { ImportantNotification } from "../../foundation/native/stored/ImportantNotification";
import { IS_IOS } from "../../foundation/platformConstants";
import { SharedRecord } from "../../foundation/state/SharedRecord";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { stringIsVersionLessThan } from "../../foundation/text/stringIsVersionLessThan";

/** The latest notification from the server to the user, or null. */
export const useImportantNotificationState = create<ImportantNotification | null>()(() => null);

const record = new SharedRecord(useImportantNotificationState, {
  key: "importantNotification",
  event: "onImportantNotificationUpdate",
  toState: (stored) => (stored && isForThisAppVersion(stored) ? stored : null),
});

function isForThisAppVersion(notification: ImportantNotification): boolean {
  const { conditions } = (IS_IOS ? notification.ios : notification.android) ?? {};
  if (!conditions) return true;
  const { minAppVersion, maxAppVersion } = conditions;
  const { appVersion } = DeviceInfoModule.getConstants();
  if (minAppVersion && stringIsVersionLessThan(appVersion, minAppVersion)) return false;
  return !maxAppVersion || !stringIsVersionLessThan(maxAppVersion, appVersion);
}

/**
 * True after this app has deleted an outdated notification. Each deletion makes both apps read the
 * notification again, so repeated deletions could cause an endless loop.
 */
let hasClearedOutdated = false;

async function syncImportantNotification(): Promise<ImportantNotification | null> {
  const stored = await sharedStorageService.getItem("importantNotification");
  if (stored && !isForThisAppVersion(stored) && !hasClearedOutdated) {
    hasClearedOutdated = true;
    return record.replace(null);
  }
  return record.sync();
}

/**
 * Stores a notification from the server. Sets `maxAppVersion` to the current version, so that the
 * notification disappears with the next app update.
 */
async function receiveImportantNotification(notification: ImportantNotification): Promise<void> {
  const { appVersion: maxAppVersion } = DeviceInfoModule.getConstants();
  const notificationForVersion = { ...notification };
  for (const platform of ["ios", "android"] as const) {
    const platformContent = notification[platform];
    if (platformContent)
      notificationForVersion[platform] = { ...platformContent, conditions: { maxAppVersion } };
  }
  await record.replace(notificationForVersion);
}

export const importantNotificationActions = {
  syncImportantNotification,
  updateImportantNotification: record.update,
  replaceImportantNotification: record.replace,
  receiveImportantNotification,
};
