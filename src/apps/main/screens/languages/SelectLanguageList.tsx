import { memo, useMemo, useState } from "react";
import { FlatList, type TextInputProps, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { Touchable } from "../../../../ui/controls/Touchable";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { findLanguages } from "./findLanguages";
import type { LanguageListItem } from "./LanguageListItem";
import { LanguageSearchBar, SEARCH_BAR_HEIGHT } from "./LanguageSearchBar";

interface Props<Item extends LanguageListItem> {
  /** Languages in the order in which they are displayed. */
  data: readonly Item[];
  /** Tag or code of the selected language. */
  value?: string;
  onChange?(language: Item): void;
  /** Notifies the parent when a search starts or ends, so that it can make room for the list. */
  searchProps?: Pick<TextInputProps, "onFocus" | "onBlur">;
}

/**
 * List of languages, with a search field at the bottom. The parent must keep it above the keyboard.
 */
export function SelectLanguageList<Item extends LanguageListItem>(props: Props<Item>) {
  const { data, value, onChange, searchProps } = props;
  const { t } = useTranslation();
  const { bottom } = useSafeAreaInsets();
  const [query, setQuery] = useState("");
  const [isSearching, setIsSearching] = useState(false);
  const visibleLanguages = useMemo(
    () => findLanguages(data, query, ({ tag }) => t(`language__language_name__${tag}`)),
    [data, query, t],
  );
  const latestOnChange = useLatestRef((language: Item) => onChange?.(language));
  return (
    <View className="flex-1">
      <FlatList
        data={visibleLanguages}
        keyExtractor={({ tag }) => tag}
        initialNumToRender={12}
        className="flex-1 px-4"
        // During a search, the header is hidden. This padding then separates the first row from the
        // status bar or, in a sheet, from the drag handle.
        contentContainerClassName="pt-2"
        contentContainerStyle={{ paddingBottom: SEARCH_BAR_HEIGHT + (isSearching ? 0 : bottom) }}
        showsVerticalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        ListEmptyComponent={
          // If there are no languages at all, they are still loading, so don't display "no
          // results".
          data.length > 0 ? (
            <Text className="py-6 text-center text-md text-typography-tertiary">
              {t("interface_language__empty__no_options")}
            </Text>
          ) : null
        }
        renderItem={({ item, index }) => (
          <LanguageRow
            language={item}
            translatedName={t(`language__language_name__${item.tag}`)}
            isChosen={item.isSelected === true || value === item.tag || value === item.code}
            isFirst={index === 0}
            isLast={index === visibleLanguages.length - 1}
            onSelectRef={latestOnChange}
          />
        )}
      />
      <LanguageSearchBar
        query={query}
        setQuery={setQuery}
        isSearching={isSearching}
        onFocus={(event) => {
          setIsSearching(true);
          searchProps?.onFocus?.(event);
        }}
        onBlur={(event) => {
          setIsSearching(false);
          searchProps?.onBlur?.(event);
        }}
      />
    </View>
  );
}

interface RowProps<Item extends LanguageListItem> {
  language: Item;
  /** Name of the language in the current language of the apps. */
  translatedName: string;
  isChosen: boolean;
  isFirst: boolean;
  isLast: boolean;
  onSelectRef: { current: (language: Item) => void };
}

const LanguageRow = memo(function LanguageRow<Item extends LanguageListItem>(
  props: RowProps<Item>,
) {
  const { language, translatedName, isChosen, isFirst, isLast, onSelectRef } = props;
  const { isDisabled = false, isSelectable = true, isSelected } = language;
  const textClassName = mergeClasses("text-left", isDisabled && "opacity-[0.55]");
  return (
    <Touchable
      // If the items define `isSelected`, the user can select several languages, so each row is a
      // checkbox.
      role={isSelected === undefined ? "radio" : "checkbox"}
      aria-checked={isChosen}
      disabled={isDisabled || !isSelectable}
      pressedClassName="bg-outline-main"
      className={mergeClasses(
        "flex-row items-center gap-4 border-outline-secondary border-x border-t px-4 py-3",
        isFirst && "rounded-t-2xl",
        isLast && "rounded-b-2xl border-b",
      )}
      onPress={() => onSelectRef.current(language)}
    >
      <View className="flex-1">
        {/* Without a fixed line height, some scripts would have higher lines. */}
        <Text className={mergeClasses("text-md text-typography-main leading-md", textClassName)}>
          {language.label}
        </Text>
        <Text
          numberOfLines={2}
          className={mergeClasses("text-sm text-typography-tertiary", textClassName)}
        >
          {translatedName}
        </Text>
      </View>
      {isChosen && <AppIconSet.SelectedIcon size={24} className="text-typography-main" />}
    </Touchable>
  );
}) as <Item extends LanguageListItem>(props: RowProps<Item>) => React.ReactNode;
