/** @jsxImportSource react */
import { type ReactNode, useEffect, useRef } from "react";
import { View } from "react-native-web";
import type { VideoViewProps } from "../../src/foundation/native/VideoView";
import type { PictureInPictureWindow } from "../core/MainApp";
import { DeviceEventEmitter } from "./system";

/** In the small window of its app it is all that shows. */
export function VideoView({
  source,
  paused,
  onPictureInPictureEnd,
  style,
}: VideoViewProps): ReactNode {
  const videoRef = useRef<HTMLVideoElement>(null);
  const latestOnPictureInPictureEnd = useRef(onPictureInPictureEnd);
  latestOnPictureInPictureEnd.current = onPictureInPictureEnd;

  useEffect(() => {
    // A browser may refuse to play, or be told to pause before it has begun.
    if (paused) videoRef.current?.pause();
    else videoRef.current?.play().catch(() => {});
  }, [paused]);

  useEffect(() => {
    const updatePictureInPicture = (pictureInPicture: PictureInPictureWindow | null) => {
      const element = videoRef.current;
      // Above everything else of the app, wherever the view lies in it.
      if (element && pictureInPicture) {
        element.popover = "manual";
        element.showPopover();
        for (const [property, value] of Object.entries(pictureInPicture)) {
          element.style.setProperty(property, `${value}px`);
        }
      } else if (element?.popover) {
        element.popover = null;
        Object.assign(element.style, FILL_STYLE);
        latestOnPictureInPictureEnd.current?.();
      }
    };
    const subscription = DeviceEventEmitter.addListener(
      "smallWindowDidChange",
      updatePictureInPicture,
    );
    return () => subscription.remove();
  }, []);

  return (
    <View style={style}>
      <video ref={videoRef} src={source} muted loop playsInline style={FILL_STYLE} />
    </View>
  );
}

const FILL_STYLE = { width: "100%", height: "100%" };
