import { StyleSheet } from "react-native";
import { VOICE_IDLE_SIZE } from "../../shell/header/headerLayout";
import { TIP_TEXT_COLOR } from "../TipBubble";

/** Between a tip's pointer and the button. */
const GAP = 8;

/** Where the tips about the voice button stand in its panel. */
export const tipStyles = StyleSheet.create({
  overButton: {
    position: "absolute",
    paddingBottom: GAP,
    transform: [{ translateY: -VOICE_IDLE_SIZE.height }],
  },
  // A recording button needs more room.
  atTop: { position: "absolute", top: 0, paddingBottom: GAP },
  atBottom: { position: "absolute", bottom: 0 },
  text: { color: TIP_TEXT_COLOR, fontSize: 16, lineHeight: 22 },
});
