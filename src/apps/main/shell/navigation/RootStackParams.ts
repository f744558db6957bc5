import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";

/** Query parameters of the link that opened the screen. */
type LinkParams = Record<string, string> | undefined;

/** The screens of the root stack, with the types of their parameters. */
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
  /** The tab to open, and its parameters. */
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
    // Gives `useNavigation` the types of these screens.
    interface RootParamList extends RootStackParams {}
  }
}
