import { useRef, useState } from "react";
import { Animated, Keyboard, View } from "react-native";
import { SCREEN_HEIGHT } from "../../../../../foundation/screenConstants";
import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../../i18n/i18n";
import { Button } from "../../../../../ui/controls/button/Button";
import { ButtonText } from "../../../../../ui/controls/button/ButtonText";
import { Text } from "../../../../../ui/controls/Text";
import { Backdrop } from "../../../../../ui/overlays/Backdrop";
import { Centred } from "../../../../../ui/overlays/Centred";
import { OverlayWindow } from "../../../../../ui/overlays/OverlayWindow";
import { Consequences } from "./Consequences";
import { deactivateAccount } from "./deactivateAccount";

interface Props {
  visible: boolean;
  onClose(): void;
}

/** Says what it means to close the account, and does so. */
export function DeactivateAccountGuide({ visible, onClose }: Props) {
  const { t } = useTranslation();
  const [reason, setReason] = useState("");
  const [isBusy, setBusy] = useState(false);
  const isRunning = useRef(false);

  const confirm = async () => {
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(true);
    try {
      if (await deactivateAccount(reason)) setReason("");
    } finally {
      isRunning.current = false;
      setBusy(false);
      onClose();
    }
  };
  const cancel = () => {
    setReason("");
    onClose();
  };

  return (
    <OverlayWindow isOpen={visible} onRequestClose={onClose}>
      {(progress) => (
        <>
          <Backdrop progress={progress} aria-hidden onPress={Keyboard.dismiss} />
          <Centred>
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
                <Consequences reason={reason} onChangeReason={setReason} />
                <Separator />
                <View className="gap-3 px-6 pt-4">
                  <Button
                    action="negative"
                    className="h-auto min-h-10 w-full rounded-full py-1.5"
                    disabled={isBusy}
                    onPress={() => fireAndForget(confirm())}
                  >
                    <ButtonText isBusy={isBusy}>
                      {t("logout__deactivate__confirm_button")}
                    </ButtonText>
                  </Button>
                  <Button
                    variant="outline"
                    className="w-full rounded-full"
                    disabled={isBusy}
                    onPress={cancel}
                  >
                    <ButtonText className="text-typography-primary">
                      {t("logout__deactivate__cancel_button")}
                    </ButtonText>
                  </Button>
                </View>
              </View>
            </Animated.View>
          </Centred>
        </>
      )}
    </OverlayWindow>
  );
}

const Separator = () => <View className="h-px bg-outline-100" />;
