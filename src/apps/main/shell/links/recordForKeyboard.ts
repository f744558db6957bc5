import { Linking } from "react-native";
import {
  APP_SCHEMES,
  SPOTLIGHT_SWIPE_BACK_GUIDE_APP_IDS,
  SWIPE_BACK_GUIDE_APP_IDS,
} from "../../../../foundation/appConstants";
import { AppHelperModule } from "../../../../foundation/native/AppHelperModule";
import { PictureInPictureModule } from "../../../../foundation/native/PictureInPictureModule";
import { useAppSettingsState } from "../../../../foundation/settings/appSettingsState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { promiseDelay } from "../../../../foundation/tasks/promiseDelay";
import { networkInfoService } from "../../../../services/api/networkInfoService";
import { microphoneRecorderService } from "../../../../services/audio/microphoneRecorderService";
import { debugFileService } from "../../../../services/debugLog/debugFileService";
import { voiceRecorderService } from "../../../../services/voice/voiceRecorderService";
import type { InitCheckResult } from "../firstRoute/resolveRoute";
import { goTo } from "../navigation/goTo";
import { replaceTopPage } from "../navigation/replaceTopPage";
import { HOME } from "./getLinkRoutes";
import type { ParsedDeepLink } from "./parseDeepLink";

/** A jump right after the start would look like a fault. */
const LEAST_STAY = 500;

/**
 * On iOS only the main app may open the microphone. The keyboard sends people
 * here for that, and they go back to the app they write in while it records.
 * False when the link is about something else.
 */
export async function recordForKeyboard(
  { mainPath, params }: ParsedDeepLink,
  { isLogin, isPermissionEnabled, isOnboardingCompleted, route }: InitCheckResult,
): Promise<boolean> {
  if (!isLogin || !isPermissionEnabled || mainPath === "TranslationLanguage") return false;
  const { action, hostAppBundleId: host } = params;
  const isRecording = action === "onStartVoiceRecording";
  if (isRecording && isOnboardingCompleted && !networkInfoService.isNetworkConnected) {
    goTo(route ? { name: route } : HOME);
    return true;
  }
  if (host === undefined) return false;
  const record = async () => {
    if (isRecording) await voiceRecorderService.startRecording().catch(() => {});
  };
  if (host === "" || SWIPE_BACK_GUIDE_APP_IDS.includes(host)) {
    replaceTopPage("SwipeBack");
    fireAndForget(record());
  } else if (SPOTLIGHT_SWIPE_BACK_GUIDE_APP_IDS.includes(host)) {
    replaceTopPage("SpotlightGuide");
    fireAndForget(record());
  } else {
    replaceTopPage("JumpGuide");
    fireAndForget(jumpBack(host, isRecording, record));
  }
  return true;
}

async function jumpBack(host: string, isRecording: boolean, record: () => Promise<void>) {
  const begin = performance.now();
  await record();
  if (isRecording && microphoneRecorderService.state.isInterrupted) return;
  await promiseDelay(Math.max(0, begin + LEAST_STAY - performance.now()));
  if (useAppSettingsState.getState().iosKeepActiveMode === "pictureInPicture") {
    await PictureInPictureModule?.enterPictureInPicture().catch(() => {});
  }
  const { code } = await AppHelperModule.jump(host);
  fireAndForget(debugFileService.saveLog({ type: "InitPage: jump", content: { code } }));
  if (code === 0) return;
  if (!(await openByScheme(APP_SCHEMES[host]))) replaceTopPage("SwipeBack");
}

async function openByScheme(scheme?: string): Promise<boolean> {
  if (!scheme) return false;
  const link = scheme.includes("://") ? scheme : `${scheme}:`;
  try {
    return (await Linking.canOpenURL(link)) && Boolean(await Linking.openURL(link));
  } catch {
    return false;
  }
}
