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

const SIGN_IN = "http://127.0.0.1:4600/login/email?client_scheme=talvoran%3A%2F%2Flogin";
const LOG = `${FileSystemModule.getConstants().caches}/words.log`;

const ways: Record<string, () => Promise<unknown> | undefined> = {
  "Sign in": () =>
    InAppBrowserModule?.open({
      url: SIGN_IN,
      toolbarColor: "#FFFFFF",
      showTitle: true,
      hideAddressBar: false,
      shareAction: false,
    }),
  Keyboards: () => KeyboardStatusModule?.openKeyboardSettings?.(),
  "Small window": () => PictureInPictureModule?.enterPictureInPictureMode(3, 4),
  Share: async () => {
    await FileSystemModule.write(LOG, "what was said");
    await FileShareModule?.share({ title: "Share log", path: LOG });
  },
};

/** The windows of the phone that the app can open. */
export function WindowsPage() {
  const [pulls, setPulls] = useState(0);
  const [hasEnded, setHasEnded] = useState(false);
  return (
    <View className="flex-1 bg-background-main pt-12">
      <Text>{`Pulled ${pulls}, ${hasEnded ? "back from the corner" : "not small yet"}`}</Text>
      <VideoView
        source=""
        style={{ width: 90, height: 120 }}
        onPictureInPictureEnd={() => setHasEnded(true)}
      />
      <FlatList
        data={Object.keys(ways)}
        refreshing={false}
        onRefresh={() => setPulls(pulls + 1)}
        renderItem={({ item }) => (
          <Button onPress={() => ways[item]?.()}>
            <ButtonText>{item}</ButtonText>
          </Button>
        )}
      />
    </View>
  );
}
