import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import type { Point } from "../keys/findCellAt";
import type { TouchTarget } from "./createTargetPress";

type TargetRef = { readonly current: TouchTarget };

/** A touch that begins this soon after the candidates have moved was aimed at their old positions. */
const REACTION_TIME_MS = 250;

/** The candidates, syllables and symbols that are displayed next to the keys. */
export class TouchTargets {
  readonly #displayed = new Set<TargetRef>();
  /** The same before the server's candidates were inserted, for the composition of that time. */
  #previous = { targets: new Map<TargetRef, TouchTarget>(), composition: {}, movedAt: 0 };

  /** Until the returned function is called. */
  add(target: TargetRef): () => void {
    this.#displayed.add(target);
    return () => void this.#displayed.delete(target);
  }

  findTargetAt(point: Point): TouchTarget | undefined {
    const targets =
      this.#getPrevious()?.values() ?? [...this.#displayed].map(({ current }) => current);
    return [...targets].find((target) => target.createHitTest()(point));
  }

  /** For a screen reader, which presses an element and not a position. */
  selectTarget(target: TargetRef): void {
    (this.#getPrevious()?.get(target) ?? target.current).select();
  }

  /** Call this before displayed candidates move. */
  rememberPositions(): void {
    const targets = [...this.#displayed].map((target) => {
      const isInTarget = target.current.createHitTest();
      return [target, { ...target.current, createHitTest: () => isInTarget }] as const;
    });
    const { composition } = useInputMethodEngineState.getState();
    this.#previous = { targets: new Map(targets), composition, movedAt: performance.now() };
  }

  /** Undefined once the user has typed on, or can have noticed that the candidates have moved. */
  #getPrevious(): Map<TargetRef, TouchTarget> | undefined {
    const { targets, composition, movedAt } = this.#previous;
    const isCurrent = composition === useInputMethodEngineState.getState().composition;
    return isCurrent && performance.now() - movedAt < REACTION_TIME_MS ? targets : undefined;
  }
}
