import { Keyboard, type TextInputProps, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { TextInput } from "../../../../ui/controls/TextInput";
import { Touchable } from "../../../../ui/controls/Touchable";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { ContentFade } from "../../../../ui/page/ContentFade";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";

export const SEARCH_BAR_HEIGHT = 62;

interface Props extends Pick<TextInputProps, "onFocus" | "onBlur"> {
  query: string;
  setQuery(query: string): void;
  isSearching: boolean;
}

/** Search field at the bottom of the list. The list fades out behind it. */
export function LanguageSearchBar({ query, setQuery, isSearching, onFocus, onBlur }: Props) {
  const { t } = useTranslation();
  const { bottom } = useSafeAreaInsets();
  const cancelSearch = () => {
    setQuery("");
    Keyboard.dismiss();
  };
  return (
    <View
      className={mergeClasses(
        "absolute right-0 bottom-0 left-0 flex-row items-center gap-3 px-4",
        isSearching && "pl-2",
      )}
      style={{
        height: SEARCH_BAR_HEIGHT + (isSearching ? 0 : bottom),
        paddingBottom: isSearching ? 0 : bottom,
      }}
    >
      <ContentFade />
      <View
        className={mergeClasses(
          "h-11 flex-1 flex-row items-center gap-2 rounded-full border-2 border-transparent bg-background-50 px-4",
          isSearching && "border-typography-main",
        )}
      >
        <AppIconSet.SearchIcon size={18} className="text-typography-tertiary" />
        <TextInput
          className="h-full min-w-0 flex-1 text-md text-typography-main"
          placeholder={t("interface_language__search__placeholder")}
          returnKeyType="search"
          value={query}
          onChangeText={(text) => setQuery(text ?? "")}
          onFocus={onFocus}
          onBlur={onBlur}
        />
        {query !== "" && (
          <Touchable
            aria-label={t("dictionary__button__delete")}
            hitSlop={15}
            onPress={() => setQuery("")}
          >
            <AppIconSet.CloseIconAndroid size={18} className="text-typography-tertiary" />
          </Touchable>
        )}
      </View>
      {isSearching && (
        <Touchable hitSlop={13} onPress={cancelSearch}>
          <Text className="text-md text-typography-main">
            {t("interface_language__search__cancel")}
          </Text>
        </Touchable>
      )}
    </View>
  );
}
