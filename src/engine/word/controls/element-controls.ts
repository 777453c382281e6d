/*
 * Ties an element's `controls` field to a recorded value, a list of references that admits only
 * objects of the block control class.
 */
import type { HistoryTarget } from '../../common/base/history/change'
import { ofClass } from '../../common/base/history/zyl-dfh'
import type { RegisteredObject } from '../../common/base/object-registry'
import { recordedValue } from '../../common/base/records/recorded-fields'
import { list, reference } from '../../common/base/records/records'
import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import type { CBlockContentControl } from './block-control'
import { ControlDFH } from './control-dfh'

const isOfClass = ofClass(ControlDFH.BlockControl)
const isBlockControl = (object: RegisteredObject): object is CBlockContentControl => isOfClass(object)

/** The controls that a paragraph or a table stands in. */
export const elementControls = recordedValue(ControlDFH.ElementControls, list(reference(isBlockControl)), {
  // Tests for the field instead of a class, so different kinds of elements qualify.
  isTarget: (object: HistoryTarget) => 'controls' in object,
  get: (element: CDocElementBase) => element.controls,
  put(element, controls: readonly CBlockContentControl[] | undefined) {
    // A missing value is stored as an empty list, so the field stays iterable.
    element.controls = controls ?? []
  },
})
