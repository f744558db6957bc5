import { useEffect, useRef, useState } from "react";
import { Animated, View } from "react-native";
import { IS_NARROW_SCREEN } from "../../../../foundation/platformConstants";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import type { UserDictionaryEntry } from "../../../../services/account/dictionary/fetchWords";
import { Button } from "../../../../ui/controls/button/Button";
import { ButtonText } from "../../../../ui/controls/button/ButtonText";
import { Text } from "../../../../ui/controls/Text";
import { AutoFocusInput } from "../../../../ui/overlays/AutoFocusInput";
import { Backdrop } from "../../../../ui/overlays/Backdrop";
import { CenteredContent } from "../../../../ui/overlays/CenteredContent";
import { GlobalToast } from "../../../../ui/overlays/GlobalToast";
import { OverlayWindow } from "../../../../ui/overlays/OverlayWindow";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { saveWord } from "./saveWord";

const MAX_TERM_LENGTH = 60;

interface Props {
  /** Word to edit. If undefined, the dialog adds a new word. */
  word: UserDictionaryEntry | undefined;
  isOpen: boolean;
  onClose(): void;
}

/** Dialog for adding a word to the dictionary or editing an existing one. */
export function EditDialog({ word, isOpen, onClose }: Props) {
  return (
    <OverlayWindow isOpen={isOpen} onRequestClose={onClose}>
      {(progress) => (
        <>
          <Backdrop progress={progress} onPress={onClose} />
          <CenteredContent>
            <Animated.View style={{ width: "100%", maxWidth: 400, opacity: progress }}>
              <EditForm word={word} onClose={onClose} />
            </Animated.View>
          </CenteredContent>
        </>
      )}
    </OverlayWindow>
  );
}

function EditForm({ word, onClose }: Omit<Props, "isOpen">) {
  const { t } = useTranslation();
  const [term, setTerm] = useState(word?.term ?? "");
  const [isBusy, setBusy] = useState(false);
  const [isFocused, setFocused] = useState(true);
  const isEmpty = term.trim() === "";
  const canSave = !isEmpty && !isBusy;
  const isMountedRef = useRef(true);
  useEffect(
    () => () => {
      isMountedRef.current = false;
    },
    [],
  );

  const submitWord = async () => {
    if (term.length > MAX_TERM_LENGTH) {
      GlobalToast.error(t("dictionary__edit_dialog__length_limit_error"));
      return;
    }
    setBusy(true);
    try {
      // Don't call `onClose` if the user has closed this dialog in the meantime, because it would
      // close a dialog that was opened since then.
      if ((await saveWord(term, word)) && isMountedRef.current) onClose();
    } finally {
      setBusy(false);
    }
  };
  const buttonClassName = "h-10 rounded-full px-4 py-2";
  const captionClassName = mergeClasses("font-normal text-md", IS_NARROW_SCREEN && "text-sm");
  const title = t(
    word ? "dictionary__edit_dialog__edit_word" : "dictionary__edit_dialog__add_to_dictionary",
  );
  return (
    <View role="dialog" aria-label={title} className="gap-5 rounded-3xl bg-background-0 p-6">
      <Text role="heading" className="font-bold text-typography-main text-xl leading-xl">
        {title}
      </Text>
      <View
        className={mergeClasses(
          "rounded-xl border-2 border-transparent bg-background-50",
          isFocused && "border-outline-main",
        )}
      >
        <AutoFocusInput
          className={mergeClasses(
            "h-12 px-3 text-md text-typography-main",
            IS_NARROW_SCREEN && "px-2 text-[15px]",
          )}
          aria-label={t(`dictionary__edit_dialog__${word ? "edit_word" : "placeholder"}`)}
          placeholder={word ? undefined : t("dictionary__edit_dialog__placeholder")}
          value={term}
          onChangeText={setTerm}
          onSubmitEditing={() => {
            if (canSave) fireAndForget(submitWord());
          }}
          onFocus={() => setFocused(true)}
          onBlur={() => setFocused(false)}
        />
      </View>
      <View className="flex-row flex-wrap justify-end gap-3">
        <Button variant="outline" action="secondary" className={buttonClassName} onPress={onClose}>
          <ButtonText className={mergeClasses(captionClassName, "text-typography-primary")}>
            {t("dictionary__edit_dialog__cancel")}
          </ButtonText>
        </Button>
        <Button
          disabled={!canSave}
          className={mergeClasses(buttonClassName, isEmpty && "bg-primary-disable opacity-100")}
          onPress={() => fireAndForget(submitWord())}
        >
          <ButtonText
            isBusy={isBusy}
            className={mergeClasses(captionClassName, isEmpty && "text-typography-disable")}
          >
            {t(word ? "dictionary__edit_dialog__save" : "dictionary__edit_dialog__add_word")}
          </ButtonText>
        </Button>
      </View>
    </View>
  );
}
