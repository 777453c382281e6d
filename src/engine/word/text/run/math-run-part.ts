import type { CRunElement } from './run-element'

/** What a run has only as part of an equation. */
export interface MathRunPart {
  copy(): MathRunPart
  /** The element that stands for a character. */
  createText(codePoint: number): CRunElement
}

/** For a run that is read; undefined as long as there are no equations. */
export let createMathPart: () => MathRunPart | undefined = () => undefined

/** The equations register here. */
export function registerMathRuns(create: () => MathRunPart): void {
  createMathPart = create
}
