/** @jsxImportSource react */
import { type ReactNode, useEffect, useRef } from "react";
import { View } from "react-native-web";
import type { VideoViewProps } from "../../src/foundation/native/VideoView";
import type { PictureInPictureWindow } from "../core/MainApp";
import { DeviceEventEmitter } from "./system";

/** Plays a video. In picture-in-picture mode, the video fills the window. */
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
    // Ignore rejections, because the browser may not allow playback, or the video may be paused
    // before it starts.
    if (paused) videoRef.current?.pause();
    else videoRef.current?.play().catch(() => {});
  }, [paused]);

  useEffect(() => {
    const updatePictureInPicture = (pictureInPicture: PictureInPictureWindow | null) => {
      const element = videoRef.current;
      // Make the video a popover, so that it is displayed above everything else in the app.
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
