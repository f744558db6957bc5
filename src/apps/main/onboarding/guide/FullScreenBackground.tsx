import { Image } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";

/** Behind a page's content, and behind the clock too. */
export function FullScreenBackground({ source }: { source: number }) {
  const { top, bottom } = useSafeAreaInsets();
  return (
    <Image
      source={source}
      resizeMode="cover"
      className="absolute right-0 left-0"
      // Not its own size, which no class name takes away.
      style={{ top: -top, bottom: -bottom, width: "auto", height: "auto" }}
    />
  );
}
