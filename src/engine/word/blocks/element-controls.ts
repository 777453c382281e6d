import type { HistoryTarget } from '../../common/base/history/change'
import { ofClass } from '../../common/base/history/zyl-dfh'
import type { RegisteredObject } from '../../common/base/object-registry'
import { recordedValue } from '../../common/base/records/recorded-fields'
import { list, reference } from '../../common/base/records/records'
import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import type { CBlockContentControl } from '../controls/block-control'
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
