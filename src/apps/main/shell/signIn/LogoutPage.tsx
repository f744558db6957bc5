import { useNavigation } from "@react-navigation/native";
import { useState } from "react";
import { View } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { Button } from "../../../../ui/controls/button/Button";
import { ButtonText } from "../../../../ui/controls/button/ButtonText";
import { Text } from "../../../../ui/controls/Text";
import { Touchable } from "../../../../ui/controls/Touchable";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderBackButton } from "../../../../ui/page/PageHeaderBackButton";
import { PageTitle } from "../../../../ui/page/PageTitle";
import { authInfoActions } from "./authInfo";
import { DeactivateAccountGuide } from "./deactivate/DeactivateAccountGuide";

export function LogoutPage() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const [isDeactivating, setDeactivating] = useState(false);
  return (
    <PageContainer className="bg-background-main">
      <PageHeader leftNode={<PageHeaderBackButton />} />
      <View className="flex-1 items-center justify-center px-6">
        <AppIconSet.TalvoranLogoIcon size={48} className="text-primary-main" />
        <PageTitle className="mt-6 text-center font-bold text-2xl text-typography-primary leading-2xl">
          {t("logout__title")}
        </PageTitle>
        <Text className="mt-3 text-center text-md text-typography-secondary leading-xl">
          {t("logout__description")}
        </Text>
        <View className="mt-8 w-full gap-3">
          <Button
            size="xl"
            className="w-full rounded-full"
            onPress={() => runWithErrorToast(authInfoActions.logout())}
          >
            <ButtonText className="text-md">{t("logout__sign_out")}</ButtonText>
          </Button>
          <Button
            size="xl"
            variant="outline"
            className="w-full rounded-full"
            onPress={() => navigation.goBack()}
          >
            <ButtonText className="text-md text-typography-primary">
              {t("logout__cancel")}
            </ButtonText>
          </Button>
        </View>
      </View>
      <Touchable hitSlop={4} className="mb-4 self-center p-3" onPress={() => setDeactivating(true)}>
        <Text className="text-sm text-typography-tertiary underline">
          {t("logout__deactivate_account")}
        </Text>
      </Touchable>
      <DeactivateAccountGuide visible={isDeactivating} onClose={() => setDeactivating(false)} />
    </PageContainer>
  );
}
