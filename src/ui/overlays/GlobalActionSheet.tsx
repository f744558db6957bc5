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
  /** Of the panel that the sheet's content stands on. */
  containerClassName?: string;
  containerStyle?: StyleProp<ViewStyle>;
  /** Around the bar by which the sheet is drawn down. */
  indicatorClassName?: string;
  indicatorStyle?: StyleProp<ViewStyle>;
}

export type ActionSheetHandle = Pick<typeof actionSheetStore, "getState" | "show" | "close">;

/** For whoever draws the sheet; all others use `GlobalActionSheet`. */
export const actionSheetStore = createOverlayStore<ActionSheetConfig>();

const { getState, show, close } = actionSheetStore;

type ConfirmSheetProps = ActionSheetTitleProps & { confirmText?: string; onConfirm?(): void };
type OptionsSheetProps = Omit<ActionSheetTitleProps, "footer"> & { options: ActionSheetOption[] };

/** The main app's one sheet at the screen's foot. An open one takes new content in place. */
export const GlobalActionSheet = {
  getState,
  show,
  close,

  showTitle(titleProps: ActionSheetTitleProps, config?: Partial<ActionSheetConfig>): void {
    show({ render: () => <ActionSheetTitleGroup {...titleProps} />, ...config });
  },

  /** One button, which closes the sheet. */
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

  /** Each option closes the sheet before it does its own work. */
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
