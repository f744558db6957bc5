import { create } from "zustand";
import { DeviceInfoModule } from "../../foundation/native/DeviceInfoModule";
import type { ImportantNotification } from "../../foundation/native/stored/ImportantNotification";
import { IS_IOS } from "../../foundation/platformConstants";
import { SharedRecord } from "../../foundation/state/SharedRecord";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { stringIsVersionLessThan } from "../../foundation/text/stringIsVersionLessThan";

/** The server's last message to the user, as received, or null. */
export const useImportantNotificationState = create<ImportantNotification | null>()(() => null);

const record = new SharedRecord(useImportantNotificationState, {
  key: "importantNotification",
  event: "onImportantNotificationUpdate",
  toState: (stored) => (stored && isForThisVersion(stored) ? stored : null),
});

function isForThisVersion(notification: ImportantNotification): boolean {
  const { conditions } = (IS_IOS ? notification.ios : notification.android) ?? {};
  if (!conditions) return true;
  const { minAppVersion, maxAppVersion } = conditions;
  const { appVersion } = DeviceInfoModule.getConstants();
  if (minAppVersion && stringIsVersionLessThan(appVersion, minAppVersion)) return false;
  return !maxAppVersion || !stringIsVersionLessThan(maxAppVersion, appVersion);
}

/** Once is enough: the other app's own clearing would answer this one's for ever. */
let hasClearedOutdated = false;

async function syncImportantNotification(): Promise<ImportantNotification | null> {
  const stored = await sharedStorageService.getItem("importantNotification");
  if (stored && !isForThisVersion(stored) && !hasClearedOutdated) {
    hasClearedOutdated = true;
    return record.replace(null);
  }
  return record.sync();
}

/** It was written for the version that runs now: after an update it is old news. */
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
