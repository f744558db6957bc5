import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import type { Point } from "../keys/findCellAt";
import type { TouchTarget } from "./createTargetPress";

type TargetRef = { readonly current: TouchTarget };

/** A touch that begins this soon after the candidates have moved was aimed at their old positions. */
const REACTION_TIME_MS = 250;

/** The candidates, syllables and symbols that are displayed next to the keys. */
export class TouchTargets {
  readonly #displayed = new Set<TargetRef>();
  /**
   * The targets before the server's candidates were inserted, with the composition at that moment.
   */
  #previous = { targets: new Map<TargetRef, TouchTarget>(), composition: {}, movedAt: 0 };

  /** Makes a displayed target touchable until the returned function is called. */
  add(target: TargetRef): () => void {
    this.#displayed.add(target);
    return () => void this.#displayed.delete(target);
  }

  findTargetAt(point: Point): TouchTarget | undefined {
    const targets =
      this.#getPrevious()?.values() ?? [...this.#displayed].map(({ current }) => current);
    return [...targets].find((target) => target.createHitTest()(point));
  }

  /** Selects a target without a touch. Screen readers press an element and not a position. */
  selectTarget(target: TargetRef): void {
    (this.#getPrevious()?.get(target) ?? target.current).select();
  }

  /** Stores the current positions. Call this method before displayed candidates move. */
  rememberPositions(): void {
    const targets = [...this.#displayed].map((target) => {
      const isInTarget = target.current.createHitTest();
      return [target, { ...target.current, createHitTest: () => isInTarget }] as const;
    });
    const { composition } = useInputMethodEngineState.getState();
    this.#previous = { targets: new Map(targets), composition, movedAt: performance.now() };
  }

  /**
   * Returns the previous targets as long as the user may still be aiming at them. Returns undefined
   * after another key press, or when `REACTION_TIME_MS` is over.
   */
  #getPrevious(): Map<TargetRef, TouchTarget> | undefined {
    const { targets, composition, movedAt } = this.#previous;
    const isCurrent = composition === useInputMethodEngineState.getState().composition;
    return isCurrent && performance.now() - movedAt < REACTION_TIME_MS ? targets : undefined;
  }
}
