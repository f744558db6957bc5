import type { AppDebugSettings } from "./AppDebugSettings";
import type { AppOnboardingState } from "./AppOnboardingState";
import type { StoredAppSettings } from "./AppSettings";
import type { CategorySnapshot, PendingWrite } from "./ClientSettings";
import type { DesktopAppBannerRecord } from "./DesktopAppBannerRecord";
import type { FuncControlInfo } from "./FuncControlInfo";
import type { ImportantNotification } from "./ImportantNotification";
import type { InAppReviewShowRecord } from "./InAppReviewShowRecord";
import type { KeyboardInputContext } from "./KeyboardInputContext";
import type { MainAppState } from "./MainAppState";
import type { MicrophoneRecorderStateRecord } from "./MicrophoneRecorderStateRecord";
import type { OnboardingSampleConfig } from "./OnboardingSampleConfig";
import type { SharedLocalSettings } from "./SharedLocalSettings";
import type { UnsentChoices } from "./UnsentChoices";
import type { UserInfo } from "./UserInfo";
import type { UserSettings } from "./UserSettings";
import type { UserUsage } from "./UserUsage";
import type { VoiceRecorderStateRecord } from "./VoiceRecorderStateRecord";

/**
 * Every key that the apps store, and what stands under it. Each has one module
 * that reads and writes it; all others ask that module. What lies on a phone
 * may come from an older version, so whoever reads it fills in what is missing.
 */
export interface StoredValues {
  /** What both apps see, and mostly hear of by an event. */
  shared: {
    TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: string;
    TALVORAN_DEVICE_ID: string;
    "clientSettings.keyboard_settings": CategorySnapshot;
    "clientSettings.pending_write.keyboard_settings": PendingWrite | null;
    /** The edit that the keyboard has sent. */
    "clientSettings.taken_write.keyboard_settings": string;
    "clientSettings.last_sync_at": number;
    appDebugSettings: AppDebugSettings;
    appOnboardingState: AppOnboardingState;
    /** Of the last writes that `appOnboardingState` is based on. */
    appOnboardingStateWriteIds: string[];
    funcControlInfo: FuncControlInfo;
    importantNotification: ImportantNotification | null;
    /** The last chosen first. */
    interfaceLanguageTags: string[];
    keyboardDebugLog: unknown;
    keyboardInputContext: KeyboardInputContext;
    /** The server's last suggestions for what is typed. */
    keyboardSuggestInfo: { caches?: unknown };
    mainAppState: MainAppState | null;
    microphoneRecorderState: MicrophoneRecorderStateRecord;
    sharedLocalSettings: Partial<SharedLocalSettings>;
    /** Of an older version; the keyboard removes it. */
    trackedTranscriptState: unknown;
    /** The last chosen first. */
    translationLanguageCodes: string[];
    userInfo: UserInfo | null;
    voiceRecorderState: VoiceRecorderStateRecord;
  };
  /** Settings, figures and small caches. */
  local: {
    TALVORAN_API_FETCH_TIME_DIFF: number;
    "app-settings": StoredAppSettings;
    /** Whose data has still to go from this phone. */
    "closed-accounts": string[];
    /** Whose account the server was asked to close, until its answer is known. */
    "closing-account": string;
    "desktop-app-banner": DesktopAppBannerRecord;
    "in-app-review-show-record": InAppReviewShowRecord;
    /** Whose the records are that outlast a sign-out. */
    "last-user-id": string;
    "onboarding-sample": OnboardingSampleConfig;
    /** When somebody last asked for the sign-in page. */
    "sign-in-requested-at": number;
    /**
     * While what the account brings is still on its way to the phone. As long as the server
     * has not said a word, whose it is by the link alone.
     */
    "sign-in-unfinished": boolean | string;
    "unsent-choices": UnsentChoices;
    /** Digests of the credentials that have signed somebody in. */
    "used-sign-ins": string[];
    "user-settings": UserSettings;
    "user-survey-onboarding-submitted": boolean;
    "user-usage": UserUsage;
  };
}

/** Both apps see both: the keyboard reads settings that only the main app changes. */
export type StoreName = keyof StoredValues;
