import type { ReactNode } from "react";
import type { StyleProp, ViewStyle } from "react-native";
import { t } from "../../i18n/i18n";
import { Button } from "../controls/button/Button";
import { ButtonText } from "../controls/button/ButtonText";
import { createOverlayStore } from "./createOverlayStore";
import { ActionSheetButtonGroup, type ActionSheetOption } from "./sheet/ActionSheetButtonGroup";
import { ActionSheetTitleGroup, type ActionSheetTitleProps } from "./sheet/ActionSheetTitleGroup";

export interface ActionSheetConfig {
  render(sheet: ActionSheetHandle): ReactNode;
  /** Class names for the panel that contains the sheet's content. */
  containerClassName?: string;
  containerStyle?: StyleProp<ViewStyle>;
  /** Class names for the drag handle at the top of the sheet. */
  indicatorClassName?: string;
  indicatorStyle?: StyleProp<ViewStyle>;
}

export type ActionSheetHandle = Pick<typeof actionSheetStore, "getState" | "show" | "close">;

/**
 * State of the action sheet. Only `ActionSheetHost` uses it directly. Other code uses
 * `GlobalActionSheet`.
 */
export const actionSheetStore = createOverlayStore<ActionSheetConfig>();

const { getState, show, close } = actionSheetStore;

type ConfirmSheetProps = ActionSheetTitleProps & { confirmText?: string; onConfirm?(): void };
type OptionsSheetProps = Omit<ActionSheetTitleProps, "footer"> & { options: ActionSheetOption[] };

/**
 * Action sheet at the bottom of the main app's screen. Any code can open it. If it is already open,
 * the new content replaces the current content.
 */
export const GlobalActionSheet = {
  getState,
  show,
  close,

  showTitle(titleProps: ActionSheetTitleProps, config?: Partial<ActionSheetConfig>): void {
    show({ render: () => <ActionSheetTitleGroup {...titleProps} />, ...config });
  },

  /** Shows a sheet with a single button that closes it. */
  showConfirm(confirmProps: ConfirmSheetProps, config?: Partial<ActionSheetConfig>): void {
    const { confirmText = t("common__got_it"), onConfirm, ...titleProps } = confirmProps;
    const handlePress = () => {
      close();
      onConfirm?.();
    };
    const footer = (
      <Button className="mt-2 h-12 w-full rounded-full bg-soft" onPress={handlePress}>
        <ButtonText className="text-typography-primary">{confirmText}</ButtonText>
      </Button>
    );
    show({
      render: () => (
        <ActionSheetTitleGroup
          descriptionClassName="text-typography-primary"
          footer={footer}
          {...titleProps}
        />
      ),
      ...config,
    });
  },

  /**
   * Shows a list of options. Selecting an option closes the sheet, and then calls the option's
   * `onPress`.
   */
  showOptions(
    { options, ...titleProps }: OptionsSheetProps,
    config?: Partial<ActionSheetConfig>,
  ): void {
    const closingOptions = options.map((option) => ({
      ...option,
      onPress() {
        close();
        option.onPress?.();
      },
    }));
    show({
      render: () => <ActionSheetButtonGroup {...titleProps} options={closingOptions} />,
      ...config,
    });
  },
};
