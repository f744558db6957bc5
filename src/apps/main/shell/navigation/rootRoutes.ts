import { type StackNavigationOptions, TransitionSpecs } from "@react-navigation/stack";
import type { ComponentType } from "react";
import { Easing } from "react-native";
import { OnBoardingPage } from "../../onboarding/exercises/OnBoardingPage";
import { NetworkAccessPage } from "../../onboarding/network/NetworkAccessPage";
import { PermissionAccessPage } from "../../onboarding/permissionSteps/PermissionAccessPage";
import { SurveyPage } from "../../onboarding/survey/SurveyPage";
import { UpgradeIntroPage } from "../../onboarding/upgrade/UpgradeIntroPage";
import { AboutPage } from "../../screens/about/AboutPage";
import { AccountSettingsPage } from "../../screens/account/AccountSettingsPage";
import { DebugPage } from "../../screens/debug/DebugPage";
import { FeedbackPage } from "../../screens/feedback/FeedbackPage";
import { KeyboardSettingsPage } from "../../screens/keyboards/KeyboardSettingsPage";
import { InterfaceLanguagePage } from "../../screens/languages/InterfaceLanguagePage";
import { OutputLanguagePage } from "../../screens/languages/OutputLanguagePage";
import { TranslationLanguagePage } from "../../screens/languages/TranslationLanguagePage";
import { SettingsPage } from "../../screens/settings/SettingsPage";
import { MainNavigation } from "../../screens/tabs/MainNavigation";
import { JumpGuidePage } from "../guides/JumpGuidePage";
import { SpotlightGuidePage } from "../guides/SpotlightGuidePage";
import { SwipeBackPage } from "../guides/SwipeBackPage";
import { InitPage } from "../InitPage";
import { LoginPage } from "../signIn/LoginPage";
import { LogoutPage } from "../signIn/LogoutPage";
import type { RootRoute } from "./RootStackParams";

/** Slides over the page before it. */
const CARD: StackNavigationOptions = {
  animation: "slide_from_right",
  // The page beneath darkens: an edge with a shadow would be drawn anew for every picture.
  cardShadowEnabled: false,
};

/** Takes the whole screen's place. */
const FADE: StackNavigationOptions = { animation: "fade", cardOverlayEnabled: false };

/** The same, with no way back by a swipe. */
const GATE: StackNavigationOptions = { ...FADE, gestureEnabled: false };

/** Lies over the page before it, which stays in sight. */
const OVER: StackNavigationOptions = {
  presentation: "transparentModal",
  animation: "slide_from_bottom",
  transitionSpec: {
    open: TransitionSpecs.TransitionIOSSpec,
    close: { animation: "timing", config: { duration: 400, easing: Easing.in(Easing.ease) } },
  },
};

interface Route {
  // Each page knows its own parameters.
  // biome-ignore lint/suspicious/noExplicitAny: the table holds pages of every kind
  component: ComponentType<any>;
  options: StackNavigationOptions;
}

/** Every page that fills the screen. */
export const rootRoutes: Record<RootRoute, Route> = {
  Init: { component: InitPage, options: FADE },
  NetworkAccess: { component: NetworkAccessPage, options: GATE },
  PermissionAccess: { component: PermissionAccessPage, options: GATE },
  UpgradeIntro: { component: UpgradeIntroPage, options: GATE },
  Survey: { component: SurveyPage, options: GATE },
  Onboarding: { component: OnBoardingPage, options: GATE },
  SpotlightGuide: { component: SpotlightGuidePage, options: FADE },
  SwipeBack: { component: SwipeBackPage, options: GATE },
  JumpGuide: { component: JumpGuidePage, options: GATE },
  Login: { component: LoginPage, options: GATE },
  Logout: { component: LogoutPage, options: CARD },
  Main: { component: MainNavigation, options: GATE },
  Feedback: { component: FeedbackPage, options: OVER },
  OutputLanguage: { component: OutputLanguagePage, options: CARD },
  Debug: { component: DebugPage, options: CARD },
  Settings: { component: SettingsPage, options: CARD },
  About: { component: AboutPage, options: CARD },
  AccountSettings: { component: AccountSettingsPage, options: CARD },
  InterfaceLanguage: { component: InterfaceLanguagePage, options: CARD },
  TranslationLanguage: { component: TranslationLanguagePage, options: CARD },
  KeyboardSettings: { component: KeyboardSettingsPage, options: CARD },
};
