import { useTranslation } from "../../../../i18n/i18n";
import { voiceHistoryActions } from "../../../../services/history/voiceHistoryState";
import { Menu } from "../../../../ui/controls/menu/Menu";
import { MenuItem } from "../../../../ui/controls/menu/MenuItem";
import { MenuItemLabel } from "../../../../ui/controls/menu/MenuItemLabel";
import { Touchable } from "../../../../ui/controls/Touchable";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import type { ConfirmDialogOptions } from "../../../../ui/overlays/useConfirmDialog";

interface Props {
  hasData: boolean;
  showConfirmDialog(options: ConfirmDialogOptions): void;
}

export function PageActionsButton({ hasData, showConfirmDialog }: Props) {
  const { t } = useTranslation();
  const showDeleteAllDialog = () =>
    showConfirmDialog({
      title: t("history__page_actions__delete_all_title"),
      message: t("history__page_actions__delete_all_description"),
      confirmText: t("history__page_actions__delete_all_confirm"),
      onConfirm: voiceHistoryActions.deleteAllHistory,
    });
  return (
    <Menu
      placement="bottom right"
      offset={-12}
      trigger={(triggerProps) => (
        <Touchable
          {...triggerProps}
          aria-label={t("history__actions__more")}
          hitSlop={8}
          className="h-10 w-10 items-center justify-center rounded-full"
        >
          <AppIconSet.MoreHorizIcon size={24} className="text-typography-primary" />
        </Touchable>
      )}
    >
      <MenuItem disabled={!hasData} onPress={showDeleteAllDialog}>
        <AppIconSet.DeleteOutlineIcon size={20} className="text-error-main" />
        <MenuItemLabel className="text-error-main">
          {t("history__page_actions__delete_all_menu")}
        </MenuItemLabel>
      </MenuItem>
    </Menu>
  );
}
