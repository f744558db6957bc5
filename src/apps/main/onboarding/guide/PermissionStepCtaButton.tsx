import { View } from "react-native";
import { Button } from "../../../../ui/controls/button/Button";
import { ButtonText } from "../../../../ui/controls/button/ButtonText";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { useOnboardingContext } from "./OnboardingProvider";

export interface CtaButtonProps {
  ctaButtonText?: string;
  onCtaButtonPress?(): void;
  disabled?: boolean;
  /**
   * Label of a link below the button. The link opens a sheet with `tipTitle` and `tipDescription`.
   */
  tipButtonText?: string;
  tipTitle?: string;
  tipDescription?: string;
  containerClassName?: string;
}

/** Main button at the bottom of an onboarding screen, with an optional link below it. */
export function PermissionStepCtaButton(props: CtaButtonProps) {
  const { disabled = false, tipButtonText, tipTitle, tipDescription } = props;
  const { footerContainerClass } = useOnboardingContext();
  return (
    <View
      className={mergeClasses("gap-4 p-6 pt-4", footerContainerClass, props.containerClassName)}
    >
      <Button
        size="xl"
        className={mergeClasses("w-full rounded-full", disabled && "bg-background-100 opacity-100")}
        disabled={disabled}
        onPress={props.onCtaButtonPress}
      >
        <ButtonText className={mergeClasses("text-md", disabled && "text-typography-disable")}>
          {props.ctaButtonText}
        </ButtonText>
      </Button>
      {tipButtonText && (
        <Button
          variant="link"
          onPress={() =>
            GlobalActionSheet.showTitle({ title: tipTitle, description: tipDescription })
          }
        >
          <ButtonText className="font-bold text-typography-primary">{tipButtonText}</ButtonText>
        </Button>
      )}
    </View>
  );
}
