import { StyleSheet, View } from "react-native";
import type { KeyboardAppEntry } from "../../../foundation/native/stored/KeyboardSettings";
import { GLOBAL_HEADER_HEIGHT, GLOBAL_HEADER_TOP } from "../shell/header/headerLayout";
import { LetterKey } from "./LetterKey";

interface Props {
  view: KeyboardAppEntry;
  /** The page's place among the pages. */
  swipeIndex: number;
}

/** The page of one input method. So far it has one key. */
export function InputMethodPage(_props: Props) {
  return (
    <View pointerEvents="box-none" style={styles.page}>
      <LetterKey letter="t" />
    </View>
  );
}

const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: "center",
    justifyContent: "center",
    paddingTop: GLOBAL_HEADER_TOP + GLOBAL_HEADER_HEIGHT,
  },
});
