import { Touchable, type TouchableProps } from "../controls/Touchable";

/**
 * Fills the screen behind an overlay, and closes the overlay when tapped. It is hidden from screen
 * readers, because they would read it before the overlay's content. Their users can press the Back
 * button instead.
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
