import { StyleSheet } from "react-native";
import { VOICE_IDLE_SIZE } from "../button/voiceButtonSizes";

/** Gap between the button and the arrow of its tooltip. */
const BUTTON_GAP = 8;

/** Minimum distance between a tooltip and the left and right edges of the keyboard. */
const EDGE_MARGIN = 12;
/**
 * Minimum distance between the keyboard's edges and a tooltip in the header's row. Leaves space for
 * the logo and the cancel button.
 */
const HEADER_MARGIN = 68;

/** Positions of the tooltips in the voice button's panel. */
export const tipStyles = StyleSheet.create({
  overButton: {
    position: "absolute",
    marginHorizontal: EDGE_MARGIN,
    paddingBottom: BUTTON_GAP,
    transform: [{ translateY: -VOICE_IDLE_SIZE.height }],
  },
  // Position during a recording, when the button is larger.
  atTop: {
    position: "absolute",
    top: 0,
    marginHorizontal: HEADER_MARGIN,
    paddingBottom: BUTTON_GAP,
  },
  atBottom: { position: "absolute", bottom: 0, marginHorizontal: EDGE_MARGIN },
  text: { flexShrink: 1, fontSize: 16, lineHeight: 22 },
});
