import { elementControls } from '../blocks/element-controls'
import type { BlockElement } from '../text/block-element'
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { CBlockContentControl } from './block-control'

/** Returns the elements of a control that are in the text, in their order. */
export function elementsIn({ elements }: CBlockContentControl): readonly BlockElement[] {
  return [...elements]
    .flatMap(({ parent, index }) => containerOf(parent)?.content[index] ?? [])
    .toSorted((a, b) => a.index - b.index)
}

/** Removes a control but keeps its elements. */
export function leaveElements(control: CBlockContentControl): void {
  for (const element of elementsIn(control)) {
    elementControls.set(
      element,
      element.controls.filter(other => other !== control),
    )
  }
}
