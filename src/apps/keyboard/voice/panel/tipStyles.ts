import { StyleSheet } from "react-native";
import { VOICE_IDLE_SIZE } from "../button/voiceButtonSizes";

/** Between a tip's pointer and the button. */
const GAP = 8;

/** From the keyboard's edges. */
const MARGIN = 12;
/** From the edges to what stands in the header's row. */
const HEADER_MARGIN = 68;

/** Where the tips about the voice button stand in its panel. */
export const tipStyles = StyleSheet.create({
  overButton: {
    position: "absolute",
    marginHorizontal: MARGIN,
    paddingBottom: GAP,
    transform: [{ translateY: -VOICE_IDLE_SIZE.height }],
  },
  // A recording button needs more room.
  atTop: { position: "absolute", top: 0, marginHorizontal: HEADER_MARGIN, paddingBottom: GAP },
  atBottom: { position: "absolute", bottom: 0, marginHorizontal: MARGIN },
  text: { flexShrink: 1, fontSize: 16, lineHeight: 22 },
});
