import { Component, type ReactNode } from "react";
import { reportException } from "../../foundation/errorReporting";

interface Props {
  /** After an error, a new value makes the boundary render its children again. */
  resetKey?: unknown;
  onError?(): void;
  fallback?: ReactNode;
  children: ReactNode;
}

interface State {
  hasFailed: boolean;
  resetKey: unknown;
}

/**
 * Reports an error that its children throw while rendering, and then renders the fallback, if there
 * is one.
 */
export class ErrorBoundary extends Component<Props, State> {
  override state: State = { hasFailed: false, resetKey: this.props.resetKey };

  static getDerivedStateFromError(): Partial<State> {
    return { hasFailed: true };
  }

  static getDerivedStateFromProps({ resetKey }: Props, state: State): State | null {
    return Object.is(resetKey, state.resetKey) ? null : { hasFailed: false, resetKey };
  }

  override componentDidCatch(error: unknown): void {
    reportException(error);
    this.props.onError?.();
  }

  override render(): ReactNode {
    return this.state.hasFailed ? this.props.fallback : this.props.children;
  }
}
