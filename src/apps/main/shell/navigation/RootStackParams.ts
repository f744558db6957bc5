import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";

/** The query parameters of the link that has opened the page. */
type LinkParams = Record<string, string> | undefined;

/** The full-screen pages, with their parameters. */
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
  /** The tab to show, with its parameters. */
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
    // Declares the pages for `useNavigation`.
    interface RootParamList extends RootStackParams {}
  }
}
