import { StyleSheet } from "react-native";
import { VOICE_IDLE_SIZE } from "../button/voiceButtonSizes";

/** Between a tip's pointer and the button. */
const BUTTON_GAP = 8;

/** From the keyboard's edges. */
const EDGE_MARGIN = 12;
/** From the edges to what stands in the header's row. */
const HEADER_MARGIN = 68;

/** Where the tips about the voice button stand in its panel. */
export const tipStyles = StyleSheet.create({
  overButton: {
    position: "absolute",
    marginHorizontal: EDGE_MARGIN,
    paddingBottom: BUTTON_GAP,
    transform: [{ translateY: -VOICE_IDLE_SIZE.height }],
  },
  // A recording button needs more room.
  atTop: {
    position: "absolute",
    top: 0,
    marginHorizontal: HEADER_MARGIN,
    paddingBottom: BUTTON_GAP,
  },
  atBottom: { position: "absolute", bottom: 0, marginHorizontal: EDGE_MARGIN },
  text: { flexShrink: 1, fontSize: 16, lineHeight: 22 },
});
