import type { HistoryTarget } from '../../common/base/history/change'
import { ofClass } from '../../common/base/history/zyl-dfh'
import type { RegisteredObject } from '../../common/base/object-registry'
import { recordedValue } from '../../common/base/records/recorded-fields'
import { list, reference } from '../../common/base/records/records'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import { isMarkRemoved } from '../text/paragraph/joined-paragraphs'
import type { CBlockContentControl } from '../controls/block-control'
import type { BlockElement } from '../text/block-element'
import type { ParagraphContainer } from '../text/item-contract'
import type { CopyOptions } from '../text/run/run-copy'
import { BlockDFH } from './block-dfh'

const isOfClass = ofClass(BlockDFH.BlockControl)
const isBlockControl = (object: RegisteredObject): object is CBlockContentControl => isOfClass(object)

/** Recorded list of the content controls that contain a paragraph or a table. */
export const elementControls = recordedValue(BlockDFH.ElementControls, list(reference(isBlockControl)), {
  isTarget: (object: HistoryTarget) => 'controls' in object,
  get: (element: CDocElementBase) => element.controls,
  put(element, controls: readonly CBlockContentControl[] | undefined) {
    element.controls = controls ?? []
  },
})

/** Puts a new element into the given controls. */
export function enterControls(element: CDocElementBase, controls: readonly CBlockContentControl[]): void {
  if (controls.length > 0) elementControls.set(element, controls)
}

/**
 * Whether a control that can't be deleted contains only this element, and would go with it. Paragraphs whose marks are
 * already removed don't count.
 */
export function holdsLockedControl(element: CDocElementBase): boolean {
  const { controls } = element
  if (controls.length === 0) return false
  let { previous, next } = element
  while (isParagraph(previous) && isMarkRemoved(previous)) previous = previous.previous
  while (isParagraph(next) && isMarkRemoved(next)) next = next.next
  const isOnly = (control: CBlockContentControl): boolean =>
    previous?.controls.includes(control) !== true && next?.controls.includes(control) !== true
  return controls.some(control => !control.isDeletable && isOnly(control))
}

/** Copies the controls around elements. Elements in the same control get the same copy of it. */
export class ControlCopies {
  private readonly copies = new Map<CBlockContentControl, CBlockContentControl>()

  /**
   * Returns copies of the controls around an element. `matches` says which ones to copy. By default, all are copied.
   */
  around({ controls }: CDocElementBase, matches: (control: CBlockContentControl) => boolean = () => true) {
    return controls.filter(matches).map(control => {
      const copy = this.copies.get(control) ?? control.copy()
      this.copies.set(control, copy)
      return copy
    })
  }
}

/** Returns copies of elements in copies of their controls. The new elements are in no container yet. */
export function copyElements(
  elements: readonly BlockElement[],
  options: CopyOptions,
  parent?: ParagraphContainer,
): readonly BlockElement[] {
  const controls = new ControlCopies()
  return elements.flatMap(element => {
    const copy = element.copy(options, parent)
    if (copy) copy.controls = controls.around(element)
    return copy ?? []
  })
}
