import { StyleSheet } from "react-native";
import { VOICE_IDLE_SIZE } from "../button/voiceButtonSizes";

/** Distance between the pointer of a tip and the button. */
const BUTTON_GAP = 8;

/** Minimum distance between a tip and the left and right edges of the keyboard. */
const EDGE_MARGIN = 12;
/**
 * Minimum distance between a tip in the row of the header and the edges of the keyboard. It leaves
 * space for the logo and the cancel button.
 */
const HEADER_MARGIN = 68;

/** Positions of the tips within the panel of the voice button. */
export const tipStyles = StyleSheet.create({
  overButton: {
    position: "absolute",
    marginHorizontal: EDGE_MARGIN,
    paddingBottom: BUTTON_GAP,
    transform: [{ translateY: -VOICE_IDLE_SIZE.height }],
  },
  // Used while recording, because the button is larger then.
  atTop: {
    position: "absolute",
    top: 0,
    marginHorizontal: HEADER_MARGIN,
    paddingBottom: BUTTON_GAP,
  },
  atBottom: { position: "absolute", bottom: 0, marginHorizontal: EDGE_MARGIN },
  text: { flexShrink: 1, fontSize: 16, lineHeight: 22 },
});
