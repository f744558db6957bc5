import { Image } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";

/** Background image that extends behind the status bar and the navigation bar. */
export function FullScreenBackground({ source }: { source: number }) {
  const { top, bottom } = useSafeAreaInsets();
  return (
    <Image
      source={source}
      resizeMode="cover"
      className="absolute right-0 left-0"
      // `auto` overrides the image's original size. Class names can't override it.
      style={{ top: -top, bottom: -bottom, width: "auto", height: "auto" }}
    />
  );
}
