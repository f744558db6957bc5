/** @jsxImportSource react */
import type { ReactNode } from "react";
import { View } from "react-native-web";
import WebListCell from "react-native-web/dist/vendor/react-native/VirtualizedList/VirtualizedListCellRenderer";

interface Props {
  [name: string]: unknown;
}
interface State {
  separatorProps: { leadingItem: unknown };
}

/**
 * Wraps each list item in a block element. Otherwise, the browser would lay out all items again
 * whenever one is added.
 */
function CellContainer({ cellKey: _, index: _index, item: _item, ...viewProps }: Props): ReactNode {
  return (
    <div>
      <View {...viewProps} />
    </div>
  );
}

/**
 * An item of a list. As in React Native, it re-renders only when it has changed. In
 * react-native-web, it would re-render whenever another item becomes visible.
 */
export default class ListCell extends WebListCell<Props, State> {
  static defaultProps = { CellRendererComponent: CellContainer };

  static getDerivedStateFromProps({ item }: Props, { separatorProps }: State): State | null {
    const isSame = item === separatorProps.leadingItem;
    return isSame ? null : { separatorProps: { ...separatorProps, leadingItem: item } };
  }

  override shouldComponentUpdate(props: Props, state: State): boolean {
    return (
      state !== this.state || Object.keys(props).some((name) => this.#hasPropChanged(name, props))
    );
  }

  /**
   * Returns whether a prop has changed. `onCellFocusCapture` is ignored, because the list creates a
   * new but equivalent function for each render.
   */
  #hasPropChanged(propName: string, props: Props): boolean {
    return propName !== "onCellFocusCapture" && props[propName] !== this.props[propName];
  }
}
