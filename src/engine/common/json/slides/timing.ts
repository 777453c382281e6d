import type { PlainObject } from '../../base/records/records'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { MemoryStream } from '../../base/memory-stream'
import { bytes } from '../../drawing/format/bytes-kind'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { pageFields } from '../../../slide/model/page-props'
import type { SlidePage } from '../../../slide/model/slide-page'
import { timingForm, type SlideTiming } from '../../../slide/model/slide-timing'
import { isObject, listOf, textOf } from '../json-forms'
import type { CJsonReader } from '../json-reader'

/** Animations as files have them. They name drawings by places in the list beside, from 1. */
export function writeTiming(timing: SlideTiming): PlainObject {
  const drawings: GraphicObjectBase[] = []
  const stream = new MemoryStream()
  timing.write(stream, drawing => {
    const known = drawings.indexOf(drawing)
    return known < 0 ? drawings.push(drawing) : known + 1
  })
  return { data: bytes.toPlain(stream.getData()), drawings: drawings.map(({ id }) => id) }
}

/** The drawings of the page are read already, or will be. */
export function readTiming(reader: CJsonReader, plain: unknown, page: SlidePage): void {
  const data = isObject(plain) ? bytes.fromPlain(plain.data) : undefined
  if (!data || !isObject(plain)) return
  const ids = listOf(plain.drawings)
  reader.atEnd(() => {
    const drawingOf = (place: number): GraphicObjectBase | undefined =>
      reader.drawingIdMap.get(textOf(ids[place - 1]) ?? '')
    pageFields.timing.set(page, timingForm.read(new BinaryStreamReader(data), drawingOf))
  })
}
