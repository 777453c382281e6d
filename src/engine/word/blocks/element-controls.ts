import type { HistoryTarget } from '../../common/base/history/change'
import { ofClass } from '../../common/base/history/zyl-dfh'
import type { RegisteredObject } from '../../common/base/object-registry'
import { recordedValue } from '../../common/base/records/recorded-fields'
import { list, reference } from '../../common/base/records/records'
import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import type { CBlockContentControl } from '../controls/block-control'
import type { BlockElement } from '../text/block-element'
import type { ParagraphContainer } from '../text/item-contract'
import type { CopyOptions } from '../text/run/run-copy'
import { BlockDFH } from './block-dfh'

const isOfClass = ofClass(BlockDFH.BlockControl)
const isBlockControl = (object: RegisteredObject): object is CBlockContentControl => isOfClass(object)

/** The controls that a paragraph or a table stands in. */
export const elementControls = recordedValue(BlockDFH.ElementControls, list(reference(isBlockControl)), {
  isTarget: (object: HistoryTarget) => 'controls' in object,
  get: (element: CDocElementBase) => element.controls,
  put(element, controls: readonly CBlockContentControl[] | undefined) {
    element.controls = controls ?? []
  },
})

/** A new element stands in these controls. */
export function enterControls(element: CDocElementBase, controls: readonly CBlockContentControl[]): void {
  if (controls.length > 0) elementControls.set(element, controls)
}

/** Copies the controls around elements: those that stand in one control get one copy of it. */
export class ControlCopies {
  private readonly copies = new Map<CBlockContentControl, CBlockContentControl>()

  /** `isMeant`: the other controls stay behind. */
  around({ controls }: CDocElementBase, isMeant: (control: CBlockContentControl) => boolean = () => true) {
    return controls.filter(isMeant).map(control => {
      const copy = this.copies.get(control) ?? control.copy()
      this.copies.set(control, copy)
      return copy
    })
  }
}

/** Copies of elements that stand nowhere yet, in copies of their controls. */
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
