declare module "react-native-web" {
  import type { ComponentType } from "react";
  export const AppRegistry: {
    getAppKeys(): string[];
    /** Returns the React root. The library's own type has no return value. */
    runApplication(name: string, options: object): { unmount(): void };
  };
  export const Platform: object;
  export const StyleSheet: { flatten(style: unknown): Record<string, never> | undefined };
  export const Pressable: ComponentType<Record<string, unknown>>;
  export const View: ComponentType<Record<string, unknown>>;
  export const Text: ComponentType<Record<string, unknown>>;
  export const UIManager: object;
  export const Modal: ComponentType<Record<string, unknown>>;
  export const TextInput: ComponentType<Record<string, unknown>> & {
    State: {
      currentlyFocusedField(): Element | null;
      blurTextInput(field: Element | null): void;
    };
  };
}

declare module "react-native-web/dist/exports/ScrollView/ScrollViewBase" {
  import type { ComponentType } from "react";

  const ScrollViewBase: ComponentType<Record<string, unknown>>;
  export default ScrollViewBase;
}

declare module "react-native-web/dist/modules/usePressEvents/PressResponder" {
  export default class PressResponder {
    configure(config: object): void;
    _createEventHandlers(): {
      onResponderRelease(event: object): void;
      onKeyDown(event: object): void;
      onClick(event: object): void;
    };
  }
}

declare module "react-native-web/dist/exports/StyleSheet/preprocess" {
  export function createTransformValue(transforms: unknown): string;
}

declare module "react-native-web/dist/vendor/react-native/VirtualizedList/VirtualizedListCellRenderer" {
  import { Component } from "react";

  export default class ListCell<Props, State> extends Component<Props, State> {}
}
