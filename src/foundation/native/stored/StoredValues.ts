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
 * All keys of the two stores, with the types of their values. Each key belongs to one module. Other
 * code should call that module instead of accessing the storage directly. Stored values may come
 * from an older version of the app, so the owning module must fill in missing members.
 */
export interface StoredValues {
  /**
   * Data that both apps use. After most changes, an event tells the other app to read the value
   * again.
   */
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
    /**
     * IDs of the latest writes to `appOnboardingState`. They reveal when one app has overwritten a
     * change by the other.
     */
    appOnboardingStateWriteIds: string[];
    funcControlInfo: FuncControlInfo;
    importantNotification: ImportantNotification | null;
    /** Recently used interface languages, starting with the current one. */
    interfaceLanguageTags: string[];
    keyboardDebugLog: unknown;
    keyboardInputContext: KeyboardInputContext;
    /** Cache of the server's suggestions for typed text. */
    keyboardSuggestInfo: { caches?: unknown };
    mainAppState: MainAppState | null;
    microphoneRecorderState: MicrophoneRecorderStateRecord;
    sharedLocalSettings: Partial<SharedLocalSettings>;
    /** Written only by older versions of the app. The keyboard deletes it. */
    trackedTranscriptState: unknown;
    /** Target languages that the user has selected, the most recent one first. */
    translationLanguageCodes: string[];
    userInfo: UserInfo | null;
    voiceRecorderState: VoiceRecorderStateRecord;
  };
  /** Settings, usage statistics and small caches. The other app isn't notified of changes. */
  local: {
    TALVORAN_API_FETCH_TIME_DIFF: number;
    "app-settings": StoredAppSettings;
    /** IDs of users whose data still has to be deleted from this device. */
    "closed-accounts": string[];
    /**
     * ID of a user who has requested the deletion of their account. Kept until the app knows
     * whether the account still exists.
     */
    "closing-account": string;
    "desktop-app-banner": DesktopAppBannerRecord;
    "in-app-review-show-record": InAppReviewShowRecord;
    /** ID of the user who signed in last. Kept after the sign-out, until their data is deleted. */
    "last-user-id": string;
    "onboarding-sample": OnboardingSampleConfig;
    /** When the user last pressed a sign-in button. */
    "sign-in-requested-at": number;
    /**
     * Progress of an unfinished sign-in: the user's ID until the server has confirmed it, then
     * `true` until the account's data has been applied.
     */
    "sign-in-unfinished": boolean | string;
    "unsent-choices": UnsentChoices;
    /** Hashes of credentials that were already used to sign in on this device. */
    "used-sign-ins": string[];
    "user-settings": UserSettings;
    "user-survey-onboarding-submitted": boolean;
    "user-usage": UserUsage;
  };
}

/**
 * Name of a store. Both apps can access both stores: for example, the keyboard reads the main app's
 * settings in `local`.
 */
export type StoreName = keyof StoredValues;
