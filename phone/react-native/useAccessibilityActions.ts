import { useRef } from "react";

interface AccessibilityAction {
  name: string;
  label?: string;
}

interface Props {
  accessibilityActions?: AccessibilityAction[];
  onAccessibilityAction?(event: { nativeEvent: { actionName: string } }): void;
  dataSet?: object;
}

/**
 * Adds a view's accessibility actions to the props of its element. Tests perform an action by
 * sending a "contextmenu" event whose `detail` is the action's label. As on Android, no key
 * performs an action.
 */
export function useAccessibilityActions(viewProps: object): object {
  const { accessibilityActions, onAccessibilityAction, ...props }: Props = viewProps;
  const latestActions = useRef(accessibilityActions);
  // As on Android, keep the previous actions when the prop is removed.
  latestActions.current = accessibilityActions ?? latestActions.current;
  const actions = latestActions.current;
  if (!actions) return props;
  return {
    ...props,
    dataSet: {
      ...props.dataSet,
      actions: JSON.stringify(actions.map(({ name, label = name }) => label)),
    },
    onContextMenu(event: { nativeEvent: PointerEvent | CustomEvent; stopPropagation(): void }) {
      event.stopPropagation();
      const { detail } = event.nativeEvent;
      const action = actions.find(({ name, label = name }) => label === detail);
      if (action) onAccessibilityAction?.({ nativeEvent: { actionName: action.name } });
    },
  };
}
