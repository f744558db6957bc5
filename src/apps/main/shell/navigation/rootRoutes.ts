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
import type { RootRouteName } from "./RootStackParams";

/** The screen slides in from the right, over the previous one. */
const SLIDE_FROM_RIGHT: StackNavigationOptions = {
  animation: "slide_from_right",
  // Disabled because a shadow would have to be rendered again in every frame. The previous screen
  // darkens instead.
  cardShadowEnabled: false,
};

/** The screen fades in without darkening the previous one. */
const FADE: StackNavigationOptions = { animation: "fade", cardOverlayEnabled: false };

/** Like `FADE`, but without the gesture for swiping back. */
const FADE_WITHOUT_SWIPE_BACK: StackNavigationOptions = { ...FADE, gestureEnabled: false };

/** The screen slides in from the bottom. The previous screen stays visible behind it. */
const TRANSPARENT_MODAL: StackNavigationOptions = {
  presentation: "transparentModal",
  animation: "slide_from_bottom",
  transitionSpec: {
    open: TransitionSpecs.TransitionIOSSpec,
    close: { animation: "timing", config: { duration: 400, easing: Easing.in(Easing.ease) } },
  },
};

interface RouteDefinition {
  // biome-ignore lint/suspicious/noExplicitAny: the screens have different props
  component: ComponentType<any>;
  options: StackNavigationOptions;
}

/** Component and animation of each screen in the root stack. */
export const rootRoutes: Record<RootRouteName, RouteDefinition> = {
  Init: { component: InitPage, options: FADE },
  NetworkAccess: { component: NetworkAccessPage, options: FADE_WITHOUT_SWIPE_BACK },
  PermissionAccess: { component: PermissionAccessPage, options: FADE_WITHOUT_SWIPE_BACK },
  UpgradeIntro: { component: UpgradeIntroPage, options: FADE_WITHOUT_SWIPE_BACK },
  Survey: { component: SurveyPage, options: FADE_WITHOUT_SWIPE_BACK },
  Onboarding: { component: OnBoardingPage, options: FADE_WITHOUT_SWIPE_BACK },
  SpotlightGuide: { component: SpotlightGuidePage, options: FADE },
  SwipeBack: { component: SwipeBackPage, options: FADE_WITHOUT_SWIPE_BACK },
  JumpGuide: { component: JumpGuidePage, options: FADE_WITHOUT_SWIPE_BACK },
  Login: { component: LoginPage, options: FADE_WITHOUT_SWIPE_BACK },
  Logout: { component: LogoutPage, options: SLIDE_FROM_RIGHT },
  Main: { component: MainNavigation, options: FADE_WITHOUT_SWIPE_BACK },
  Feedback: { component: FeedbackPage, options: TRANSPARENT_MODAL },
  OutputLanguage: { component: OutputLanguagePage, options: SLIDE_FROM_RIGHT },
  Debug: { component: DebugPage, options: SLIDE_FROM_RIGHT },
  Settings: { component: SettingsPage, options: SLIDE_FROM_RIGHT },
  About: { component: AboutPage, options: SLIDE_FROM_RIGHT },
  AccountSettings: { component: AccountSettingsPage, options: SLIDE_FROM_RIGHT },
  InterfaceLanguage: { component: InterfaceLanguagePage, options: SLIDE_FROM_RIGHT },
  TranslationLanguage: { component: TranslationLanguagePage, options: SLIDE_FROM_RIGHT },
  KeyboardSettings: { component: KeyboardSettingsPage, options: SLIDE_FROM_RIGHT },
};
