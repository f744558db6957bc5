import { useRef, useState } from "react";
import { Animated, Keyboard, View } from "react-native";
import { SCREEN_HEIGHT } from "../../../../../foundation/screenConstants";
import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../../i18n/i18n";
import { Button } from "../../../../../ui/controls/button/Button";
import { ButtonText } from "../../../../../ui/controls/button/ButtonText";
import { Text } from "../../../../../ui/controls/Text";
import { Backdrop } from "../../../../../ui/overlays/Backdrop";
import { CenteredContent } from "../../../../../ui/overlays/CenteredContent";
import { OverlayWindow } from "../../../../../ui/overlays/OverlayWindow";
import { DeactivationDetails } from "./DeactivationDetails";
import { deactivateAccount } from "./deactivateAccount";

interface Props {
  visible: boolean;
  onClose(): void;
}

/**
 * Dialog that explains the consequences of deleting the account, and deletes it if the user
 * confirms.
 */
export function DeactivateAccountGuide({ visible, onClose }: Props) {
  const { t } = useTranslation();
  const [reason, setReason] = useState("");
  const [isBusy, setBusy] = useState(false);
  const isSubmittingRef = useRef(false);

  const handleConfirm = async () => {
    if (isSubmittingRef.current) return;
    isSubmittingRef.current = true;
    setBusy(true);
    try {
      if (await deactivateAccount(reason)) setReason("");
    } finally {
      isSubmittingRef.current = false;
      setBusy(false);
      onClose();
    }
  };
  const handleCancel = () => {
    setReason("");
    onClose();
  };

  return (
    <OverlayWindow isOpen={visible} onRequestClose={onClose}>
      {(progress) => (
        <>
          <Backdrop progress={progress} aria-hidden onPress={Keyboard.dismiss} />
          <CenteredContent>
            <Animated.View
              role="alertdialog"
              aria-label={t("logout__deactivate__title")}
              style={{
                opacity: progress,
                flexShrink: 1,
                width: "100%",
                maxWidth: 400,
                maxHeight: 0.8 * SCREEN_HEIGHT,
              }}
            >
              <View className="shrink rounded-3xl bg-background-0 py-5">
                <Text
                  role="heading"
                  className="px-6 pb-4 font-bold text-typography-primary text-xl leading-xl"
                >
                  {t("logout__deactivate__title")}
                </Text>
                <Separator />
                <DeactivationDetails reason={reason} onChangeReason={setReason} />
                <Separator />
                <View className="gap-3 px-6 pt-4">
                  <Button
                    action="negative"
                    className="h-auto min-h-10 w-full rounded-full py-1.5"
                    disabled={isBusy}
                    onPress={() => fireAndForget(handleConfirm())}
                  >
                    <ButtonText isBusy={isBusy}>
                      {t("logout__deactivate__confirm_button")}
                    </ButtonText>
                  </Button>
                  <Button
                    variant="outline"
                    className="w-full rounded-full"
                    disabled={isBusy}
                    onPress={handleCancel}
                  >
                    <ButtonText className="text-typography-primary">
                      {t("logout__deactivate__cancel_button")}
                    </ButtonText>
                  </Button>
                </View>
              </View>
            </Animated.View>
          </CenteredContent>
        </>
      )}
    </OverlayWindow>
  );
}

const Separator = () => <View className="h-px bg-outline-100" />;
