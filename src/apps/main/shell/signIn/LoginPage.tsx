import { type RouteProp, useNavigation, useRoute } from "@react-navigation/native";
import { useEffect } from "react";
import { AppState, View } from "react-native";
import backgroundImage from "../../../../assets/images/login_background.png";
import { keyboardStatusService } from "../../../../foundation/keyboardStatusService";
import { IS_ANDROID, IS_SMALL_SCREEN } from "../../../../foundation/platformConstants";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import { Button } from "../../../../ui/controls/button/Button";
import { ButtonIcon } from "../../../../ui/controls/button/ButtonIcon";
import { ButtonText } from "../../../../ui/controls/button/ButtonText";
import { Text } from "../../../../ui/controls/Text";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageTitle } from "../../../../ui/page/PageTitle";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { FullScreenBackground } from "../../onboarding/guide/FullScreenBackground";
import type { RootStackParams } from "../navigation/RootStackParams";
import { authInfoActions } from "./authInfo";
import { TermsAndPrivacyLinks } from "./TermsAndPrivacyLinks";

const SIGN_IN_PROVIDERS = [
  {
    icon: AppIconSet.GoogleIcon,
    text: "login__continue_with_google",
    signIn: authInfoActions.loginWithGoogle,
    isDark: IS_ANDROID,
  },
  {
    icon: AppIconSet.EmailIcon,
    text: "login__continue_with_email",
    signIn: authInfoActions.loginWithEmail,
  },
  {
    icon: AppIconSet.AppleIcon,
    text: "login__continue_with_apple",
    signIn: authInfoActions.loginWithApple,
  },
];

/**
 * Sign-in screen. Its buttons open the website, where the user signs in. The website then returns
 * to this screen through a sign-in link.
 */
export function LoginPage() {
  const { t } = useTranslation();
  useSignInWithLink();
  useEffect(() => {
    if (AppState.currentState === "active") fireAndForget(keyboardStatusService.switchKeyboard(""));
  }, []);
  return (
    <PageContainer className="bg-background-main">
      <FullScreenBackground source={backgroundImage} />
      <View className={mergeClasses("flex-1 px-6 pb-8", IS_SMALL_SCREEN && "pb-4")}>
        <View className="flex-1 items-center justify-center">
          <AppIconSet.TalvoranLogoIcon size={68} className="text-primary-main" />
          <PageTitle
            numberOfLines={2}
            adjustsFontSizeToFit
            className="mt-6 text-center font-bold text-4xl text-typography-primary leading-4xl"
          >
            {t("login__welcome_title")}
          </PageTitle>
          <Text className="mt-3 text-center text-lg text-typography-secondary leading-lg">
            {t("login__slogan")}
          </Text>
        </View>
        <View className="gap-3">
          {SIGN_IN_PROVIDERS.map(({ icon, text, signIn, isDark }) => (
            <Button
              key={text}
              className={mergeClasses(
                "h-14 w-full rounded-full",
                !isDark && "border border-outline-200 bg-background-0",
              )}
              onPress={() => runWithErrorToast(signIn())}
            >
              <ButtonIcon as={icon} size={20} className={isDark ? undefined : TEXT_COLOR_CLASS} />
              <ButtonText className={isDark ? undefined : TEXT_COLOR_CLASS}>{t(text)}</ButtonText>
            </Button>
          ))}
        </View>
        <TermsAndPrivacyLinks />
      </View>
    </PageContainer>
  );
}

const TEXT_COLOR_CLASS = "text-typography-primary";

/**
 * Signs the user in with the credentials from a link, and immediately removes them from the
 * screen's parameters.
 */
function useSignInWithLink(): void {
  const { params } = useRoute<RouteProp<RootStackParams, "Login">>();
  const navigation = useNavigation();
  useEffect(() => {
    if (!params?.user_id) return;
    navigation.replaceParams(undefined);
    fireAndForget(authInfoActions.loginWithAuthInfo(params));
  }, [params, navigation]);
}
