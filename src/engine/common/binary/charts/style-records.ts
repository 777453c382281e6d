/**
 * The binary form of the style that was last chosen for a chart: a style for each kind of chart part, and the colours.
 */
import { attributeBlock, childRecords, repeated } from '../../base/records/forms'
import {
  byte,
  converted,
  double,
  enumeration,
  int32,
  list,
  nested,
  record,
  type Kind,
} from '../../base/records/records'
import { MarkerSymbol } from '../../charts/model/chart-codes'
import {
  CChartColors,
  CChartStyleDef,
  CChartStyleEntry,
  CMarkerLayout,
  ColorMethod,
  entryNames,
} from '../../charts/styles/style-definition'
import { CColorModifier, CColorModifierList } from '../../drawing/format/color-modifiers'
import { storedDrawingColor } from '../drawing/color-records'
import { storedFontRef, storedStyleRef } from '../drawing/style-references'
import { storedBodyProps } from '../drawing/text-body-records'
import { storedTextProps } from '../drawing/text-records'
import { numbered, copyFields } from '../stored-fields'
import { shapeProps } from './chart-kinds'
import {
  chartColorNumbers,
  chartStyleNumbers,
  markerLayoutNumbers,
  styleEntryNumbers,
  theValue,
} from './record-numbers'

/** A style entry with the code of the chart parts that it applies to. */
class CStoredEntry extends record({ ...CChartStyleEntry.rows, type: byte }) {}

/**
 * The model keeps each entry in a property of its own, but files hold one flat list. What an entry
 * applies to is therefore told only by its `type`.
 */
class CStoredStyle extends record({
  id: int32,
  entries: list(nested(CStoredEntry)),
  markerLayout: nested(CMarkerLayout),
}) {}

/**
 * Line, fill and effect references share one form, while the font reference has its own.
 */
const storedEntry = childRecords(
  CStoredEntry,
  numbered(styleEntryNumbers, {
    lnRef: storedStyleRef,
    fillRef: storedStyleRef,
    effectRef: storedStyleRef,
    fontRef: storedFontRef,
    defRPr: storedTextProps,
    bodyPr: storedBodyProps,
    spPr: shapeProps,
    lineWidthScale: double,
  }),
)

/**
 * The first function below turns the named entries into the list for writing, and the second puts
 * a list that was read back under their names.
 */
export const storedChartStyle: Kind<CChartStyleDef> = converted<CChartStyleDef, CStoredStyle>(
  childRecords(
    CStoredStyle,
    numbered(chartStyleNumbers, {
      entries: repeated(storedEntry),
      markerLayout: childRecords(
        CMarkerLayout,
        numbered(markerLayoutNumbers, { symbol: enumeration(MarkerSymbol), size: int32 }),
      ),
    }),
  ),
  style => {
    // An entry's code is its position in `entryNames` plus 1, so the first name gets 1 and the
    // third gets 3. The order of `entryNames` is thus part of the file format: moving or inserting
    // a name would change the meaning of existing files. Names without an entry add nothing to the
    // list, but still use up their code.
    const entries = entryNames.flatMap((name, index) => {
      const entry = style[name] && copyFields(CStoredEntry, style[name])
      if (entry) entry.type = index + 1
      return entry ?? []
    })
    return new CStoredStyle({ id: style.id, entries, markerLayout: style.markerLayout })
  },
  ({ id, entries = [], markerLayout }) => {
    const style = new CChartStyleDef({ id, markerLayout })
    // An entry that was read without a type is passed on as 0, a code that is not used in writing,
    // where codes start at 1. If a type occurs twice, both entries are passed on in file order.
    for (const entry of entries) style.setEntryByType(entry.type ?? 0, copyFields(CChartStyleEntry, entry))
    return style
  },
)

/**
 * A variation is a list of colour modifiers under a single record number. Each modifier is a block
 * of attributes, with its name as attribute 0 and its value as attribute 1.
 */
const variation = childRecords(CColorModifierList, {
  mods: [theValue, repeated(attributeBlock(CColorModifier, { name: 0, val: 1 }))],
})

export const storedChartColors = childRecords(
  CChartColors,
  numbered(chartColorNumbers, {
    method: enumeration(ColorMethod),
    colors: repeated(storedDrawingColor),
    variations: repeated(variation),
  }),
)
