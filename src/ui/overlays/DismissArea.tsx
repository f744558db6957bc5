import { Touchable, type TouchableProps } from "../controls/Touchable";

/**
 * Fills the screen behind an overlay and closes the overlay when tapped. It is hidden from
 * accessibility services, because a screen reader would read it before the overlay's content. Their
 * users close the overlay with Android's Back button.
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
