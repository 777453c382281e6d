import { elementControls } from '../blocks/element-controls'
import type { BlockElement } from '../text/block-element'
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { CBlockContentControl } from './block-control'

/** What a control stands around now, from the first element on. */
export function elementsIn({ elements }: CBlockContentControl): readonly BlockElement[] {
  return [...elements]
    .flatMap(({ parent, index }) => containerOf(parent)?.content[index] ?? [])
    .toSorted((a, b) => a.index - b.index)
}

/** The control goes, and what it stands around stays. */
export function leaveElements(control: CBlockContentControl): void {
  for (const element of elementsIn(control)) {
    elementControls.set(
      element,
      element.controls.filter(held => held !== control),
    )
  }
}
