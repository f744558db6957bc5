/// <reference types="nativewind/types" />
import { useState } from "react";
import { FlatList, View } from "react-native";
import { FileShareModule } from "../../src/foundation/native/FileShareModule";
import { FileSystemModule } from "../../src/foundation/native/FileSystemModule";
import { InAppBrowserModule } from "../../src/foundation/native/InAppBrowserModule";
import { KeyboardStatusModule } from "../../src/foundation/native/KeyboardStatusModule";
import { PictureInPictureModule } from "../../src/foundation/native/PictureInPictureModule";
import { VideoView } from "../../src/foundation/native/VideoView";
import { Button } from "../../src/ui/controls/button/Button";
import { ButtonText } from "../../src/ui/controls/button/ButtonText";
import { Text } from "../../src/ui/controls/Text";

const SIGN_IN_URL = "http://127.0.0.1:4600/login/email?client_scheme=talvoran%3A%2F%2Flogin";
const LOG_PATH = `${FileSystemModule.getConstants().caches}/words.log`;

const windowOpeners: Record<string, () => Promise<unknown> | undefined> = {
  "Sign in": () =>
    InAppBrowserModule?.open({
      url: SIGN_IN_URL,
      toolbarColor: "#FFFFFF",
      showTitle: true,
      hideAddressBar: false,
      shareAction: false,
    }),
  Keyboards: () => KeyboardStatusModule?.openKeyboardSettings?.(),
  "Picture in picture": () => PictureInPictureModule?.enterPictureInPictureMode(3, 4),
  Share: async () => {
    await FileSystemModule.write(LOG_PATH, "what was said");
    await FileShareModule?.share({ title: "Share log", path: LOG_PATH });
  },
};

/** Test page with buttons that open system windows, such as the share sheet. */
export function SystemWindowsPage() {
  const [refreshCount, setRefreshCount] = useState(0);
  const [hasLeftPictureInPicture, setHasLeftPictureInPicture] = useState(false);
  return (
    <View className="flex-1 bg-background-main pt-12">
      <Text>{`Refreshes: ${refreshCount}, picture in picture: ${hasLeftPictureInPicture ? "closed" : "not opened"}`}</Text>
      <VideoView
        source=""
        style={{ width: 90, height: 120 }}
        onPictureInPictureEnd={() => setHasLeftPictureInPicture(true)}
      />
      <FlatList
        data={Object.keys(windowOpeners)}
        refreshing={false}
        onRefresh={() => setRefreshCount(refreshCount + 1)}
        renderItem={({ item }) => (
          <Button onPress={() => windowOpeners[item]?.()}>
            <ButtonText>{item}</ButtonText>
          </Button>
        )}
      />
    </View>
  );
}
