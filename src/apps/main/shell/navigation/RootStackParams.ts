import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";

/** What a link brings along. */
type LinkParams = Record<string, string> | undefined;

/** The pages that fill the screen, and what each is told. */
export type RootStackParams = {
  Init: undefined;
  NetworkAccess: undefined;
  PermissionAccess: undefined;
  UpgradeIntro: undefined;
  Survey: undefined;
  Onboarding: undefined;
  SpotlightGuide: LinkParams;
  SwipeBack: LinkParams;
  JumpGuide: LinkParams;
  Login: LinkParams;
  Logout: undefined;
  /** A tab, and what that is told. */
  Main: { screen?: string; params?: object } | undefined;
  Feedback: { history: VoiceHistoryModel };
  OutputLanguage: undefined;
  Debug: undefined;
  Settings: undefined;
  About: undefined;
  AccountSettings: undefined;
  InterfaceLanguage: undefined;
  TranslationLanguage: undefined;
  KeyboardSettings: undefined;
};

export type RootRouteName = keyof RootStackParams;

declare global {
  namespace ReactNavigation {
    // Tells `useNavigation` which pages there are.
    interface RootParamList extends RootStackParams {}
  }
}
