import { Touchable, type TouchableProps } from "../controls/Touchable";

/**
 * Fills the screen behind an overlay, and closes it for a touch beside it. Accessibility
 * services leave it out and close the overlay with Android's back control: else a screen
 * reader would say "Close" before what the overlay asks.
 */
export const DismissArea = (props: TouchableProps) => (
  <Touchable
    testID="backdrop"
    accessible={false}
    focusable={false}
    aria-hidden
    activeOpacity={1}
    {...props}
  />
);
