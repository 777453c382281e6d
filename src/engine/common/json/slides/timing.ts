import type { PlainObject } from '../../base/records/records'
import { pageFields } from '../../../slide/model/page-props'
import type { SlidePage } from '../../../slide/model/slide-page'
import type { SlideTiming } from '../../../slide/model/slide-timing'
import { CSlideTiming, CTimingTree } from '../../../slide/model/timing/timing-tree'
import { isObject, jsonObject } from '../json-forms'
import type { CJsonReader } from '../json-reader'
import { builds, nodes } from './time-nodes'

const tree = jsonObject(CTimingTree, { tnLst: nodes, bldLst: builds })

/** Writes the animations of a slide. Returns undefined if there are none, or if they are only kept for saving. */
export function writeTiming(timing: SlideTiming | undefined): PlainObject | undefined {
  return timing instanceof CSlideTiming ? tree.toPlain(timing.tree) : undefined
}

/**
 * Reads the animations of a page. They refer to drawings by id, and are therefore added when all drawings have been
 * read.
 */
export function readTiming(reader: CJsonReader, plain: unknown, page: SlidePage): void {
  const timingTree = isObject(plain) ? tree.fromPlain(plain) : undefined
  if (!timingTree?.tnLst?.length) return
  reader.atEnd(() => {
    const nameOf = (id: string): string => reader.drawingIdMap.get(id)?.id ?? id
    pageFields.timing.set(page, new CSlideTiming(timingTree).renamed(nameOf))
  })
}
