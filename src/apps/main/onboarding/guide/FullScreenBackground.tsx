import { Image } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";

/** A background image that also covers the areas of the status bar and the navigation bar. */
export function FullScreenBackground({ source }: { source: number }) {
  const { top, bottom } = useSafeAreaInsets();
  return (
    <Image
      source={source}
      resizeMode="cover"
      className="absolute right-0 left-0"
      // Without "auto", the image would have its original size, which class names can't override.
      style={{ top: -top, bottom: -bottom, width: "auto", height: "auto" }}
    />
  );
}
