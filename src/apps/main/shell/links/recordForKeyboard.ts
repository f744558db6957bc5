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
import { navigateTo } from "../navigation/navigateTo";
import { replaceTopPage } from "../navigation/replaceTopPage";
import type { InitCheckResult } from "../routing/resolveRoute";
import { HOME_ROUTE } from "./getLinkRoutes";
import type { ParsedDeepLink } from "./parseDeepLink";

/**
 * Minimum time that the logo stays visible before the app switches back to the previous app.
 * Switching immediately would look like an error.
 */
const MIN_JUMP_GUIDE_DURATION_MS = 500;

/**
 * Handles links that the keyboard opens on iOS, where only the main app can use the microphone.
 * Starts a recording if the link requests one, and leads the user back to the app that they were
 * typing in. Returns false if the link must be handled like any other, for example because the user
 * is signed out.
 */
export async function recordForKeyboard(
  { mainPath, params }: ParsedDeepLink,
  { isLogin, isPermissionEnabled, isOnboardingCompleted, route }: InitCheckResult,
): Promise<boolean> {
  if (!isLogin || !isPermissionEnabled || mainPath === "TranslationLanguage") return false;
  const { action, hostAppBundleId: hostAppId } = params;
  const shouldRecord = action === "onStartVoiceRecording";
  if (shouldRecord && isOnboardingCompleted && !networkInfoService.isNetworkConnected) {
    navigateTo(route ? { name: route } : HOME_ROUTE);
    return true;
  }
  if (hostAppId === undefined) return false;
  const startRecording = async () => {
    if (shouldRecord) await voiceRecorderService.startRecording().catch(() => {});
  };
  if (hostAppId === "" || SWIPE_BACK_GUIDE_APP_IDS.includes(hostAppId)) {
    replaceTopPage("SwipeBack");
    fireAndForget(startRecording());
  } else if (SPOTLIGHT_SWIPE_BACK_GUIDE_APP_IDS.includes(hostAppId)) {
    replaceTopPage("SpotlightGuide");
    fireAndForget(startRecording());
  } else {
    replaceTopPage("JumpGuide");
    fireAndForget(returnToHostApp(hostAppId, shouldRecord, startRecording));
  }
  return true;
}

async function returnToHostApp(
  hostAppId: string,
  shouldRecord: boolean,
  startRecording: () => Promise<void>,
) {
  const startTime = performance.now();
  await startRecording();
  if (shouldRecord && microphoneRecorderService.state.isInterrupted) return;
  await promiseDelay(Math.max(0, startTime + MIN_JUMP_GUIDE_DURATION_MS - performance.now()));
  if (useAppSettingsState.getState().iosKeepActiveMode === "pictureInPicture") {
    await PictureInPictureModule?.enterPictureInPicture().catch(() => {});
  }
  const { code } = await AppHelperModule.jump(hostAppId);
  fireAndForget(debugFileService.saveLog({ type: "InitPage: jump", content: { code } }));
  if (code === 0) return;
  if (!(await openAppByScheme(APP_SCHEMES[hostAppId]))) replaceTopPage("SwipeBack");
}

async function openAppByScheme(scheme?: string): Promise<boolean> {
  if (!scheme) return false;
  const url = scheme.includes("://") ? scheme : `${scheme}:`;
  try {
    return (await Linking.canOpenURL(url)) && Boolean(await Linking.openURL(url));
  } catch {
    return false;
  }
}
