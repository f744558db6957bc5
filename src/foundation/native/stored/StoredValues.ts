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
 * The keys of all stored values, with their types. Each key belongs to one module, which the rest
 * of the code should call instead of the storage. A value may have been stored by an older version
 * of the app, so the code that reads it must fill in missing members.
 */
export interface StoredValues {
  /** Data that both apps use. An event on the bus announces most changes. */
  shared: {
    TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: string;
    TALVORAN_DEVICE_ID: string;
    "clientSettings.keyboard_settings": CategorySnapshot;
    "clientSettings.pending_write.keyboard_settings": PendingWrite | null;
    /** ID of the pending edit that the keyboard has already sent to the server. */
    "clientSettings.taken_write.keyboard_settings": string;
    "clientSettings.last_sync_at": number;
    appDebugSettings: AppDebugSettings;
    appOnboardingState: AppOnboardingState;
    /** IDs of the last writes that `appOnboardingState` is based on. */
    appOnboardingStateWriteIds: string[];
    funcControlInfo: FuncControlInfo;
    importantNotification: ImportantNotification | null;
    /** The most recently selected language comes first. */
    interfaceLanguageTags: string[];
    keyboardDebugLog: unknown;
    keyboardInputContext: KeyboardInputContext;
    /** The server's last suggestions for typed text. */
    keyboardSuggestInfo: { caches?: unknown };
    mainAppState: MainAppState | null;
    microphoneRecorderState: MicrophoneRecorderStateRecord;
    sharedLocalSettings: Partial<SharedLocalSettings>;
    /** Used only by older versions. The keyboard deletes it. */
    trackedTranscriptState: unknown;
    /** The most recently selected language comes first. */
    translationLanguageCodes: string[];
    userInfo: UserInfo | null;
    voiceRecorderState: VoiceRecorderStateRecord;
  };
  /** Settings, usage figures and small caches. No event announces a change. */
  local: {
    TALVORAN_API_FETCH_TIME_DIFF: number;
    "app-settings": StoredAppSettings;
    /** IDs of the users whose data must still be deleted from this device. */
    "closed-accounts": string[];
    /**
     * ID of the user who has requested the deletion of their account, until the result is known.
     */
    "closing-account": string;
    "desktop-app-banner": DesktopAppBannerRecord;
    "in-app-review-show-record": InAppReviewShowRecord;
    /** ID of the user whose data is on this device, even after the user has signed out. */
    "last-user-id": string;
    "onboarding-sample": OnboardingSampleConfig;
    /** When the user last pressed a sign-in button. */
    "sign-in-requested-at": number;
    /**
     * Set during a sign-in: the user's ID until the server has confirmed who the user is, then
     * `true` until the account's data has been applied.
     */
    "sign-in-unfinished": boolean | string;
    "unsent-choices": UnsentChoices;
    /** Hashes of the credentials that were used to sign in on this device. */
    "used-sign-ins": string[];
    "user-settings": UserSettings;
    "user-survey-onboarding-submitted": boolean;
    "user-usage": UserUsage;
  };
}

/**
 * Both apps can access both stores, because the keyboard reads settings that only the main app
 * changes.
 */
export type StoreName = keyof StoredValues;
