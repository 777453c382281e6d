import { PlaceholderOrientation, PlaceholderSize, PlaceholderType } from '../base/constants/drawing-codes'
import { enumeration, type PlainObject } from '../base/records/records'
import {
  CConnectionProps,
  CMediaRecord,
  CNonVisualProps,
  CNvApplicationProps,
  CPlaceholder,
} from '../drawing/format/non-visual-properties'
import type { GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { cNvPr } from './common-props'
import { readTies, writeTies } from './connectors'
import { isObject, jsonObject, namedOr, textOrNumber } from './json-forms'
import { operations } from './operations'
import type { CJsonReader } from './json-reader'
import { lockPlace, readLocks, writeLocks } from './locks'

/** Returns the name of the member that contains the non-visual properties of a drawing. */
export function nonVisualName({ kind }: GraphicObjectBase): string {
  switch (kind) {
    case 'shape':
    case 'control':
      return 'nvSpPr'
    case 'connector':
      return 'nvCxnSpPr'
    case 'picture':
    case 'embeddedObject':
      return 'nvPicPr'
    case 'group':
    case 'smartArt':
      return 'nvGrpSpPr'
    default:
      return 'nvGraphicFramePr'
  }
}

/** Placeholder types by their names in JSON. Charts have a special name there. */
export const placeholderType = enumeration({ sPhType: PlaceholderType.chart, ...PlaceholderType })

export const placeholder = jsonObject(CPlaceholder, {
  hasCustomPrompt: 'hasCustomPrompt',
  idx: textOrNumber,
  orient: namedOr(
    { vert: PlaceholderOrientation.vert, horz: PlaceholderOrientation.horz },
    PlaceholderOrientation.horz,
  ),
  sz: enumeration(PlaceholderSize),
  type: placeholderType,
})

const nvPr = jsonObject(CNvApplicationProps, { ph: placeholder, media: jsonObject(CMediaRecord, {}) })

/** Writes the non-visual properties of a drawing, such as its name, locks and connections. */
export function writeNvProps(drawing: GraphicObjectBase): PlainObject {
  const { cNvPr: common, nvPr: application } = drawing.props.nonVisual
  const [element] = lockPlace(drawing.kind)
  return {
    cNvPr: cNvPr.toPlain(common),
    nvPr: nvPr.toPlain(application),
    [element]: { ...(drawing.kind === 'connector' && writeTies(drawing)), ...writeLocks(drawing) },
  }
}

/** Reads the non-visual properties of a drawing. `drawing` has no properties yet: the caller adds the returned ones. */
export function readNvProps(reader: CJsonReader, plain: unknown, drawing: GraphicObjectBase): CNonVisualProps {
  const props = new CNonVisualProps()
  if (!isObject(plain)) return props
  props.cNvPr = cNvPr.fromPlain(plain.cNvPr) ?? props.cNvPr
  props.nvPr = nvPr.fromPlain(plain.nvPr) ?? props.nvPr
  const drawingProps = plain[lockPlace(drawing.kind)[0]]
  const ties = drawing.kind === 'connector' ? readTies(reader, drawingProps, drawing) : new CConnectionProps()
  const locks = readLocks(drawingProps, drawing.kind)
  if (locks > 0) ties.locks = locks
  props.cNvCxnSpPr = ties
  const { id } = props.cNvPr
  if (id !== undefined) reader.nvIdMap.set(id, drawing)
  return props
}

export const [writePlaceholder, readPlaceholder] = operations(placeholder)
export const [writePlaceholderType, readPlaceholderType] = operations(placeholderType)
