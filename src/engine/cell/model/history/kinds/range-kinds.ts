/**
 * Rules for replaying changes of ranges: formats of rows and columns, merged areas, hyperlinks, and removed, sorted or
 * filled cells.
 */
import { CellFormat } from '../../../format/cell-format'
import { styleCache } from '../../../format/style-cache'
import { addLink, addMerge, AreaChangeData, removeLink, removeMerge } from '../../range/area-changes'
import { FormulaFillData, refillWithFormula } from '../../fill/filled-formulas'
import { refillWithValues, ValuesFillData } from '../../fill/filled-values'
import { changeFormatsAgain, FormatsChangeData } from '../../range/cell-formats'
import { LineOrder, reorderLines, restoreLines } from '../../range/line-order'
import { replaceLineFormat, restoreLineFormat, setLineFormatPart } from '../../range/line-formats'
import { replaceCells } from '../../structure/move-block'
import type { Worksheet } from '../../worksheet'
import { ZylCH } from '../change-kinds'
import { BoundsData, LineFormatData, ReorderData, wholeFormat } from '../undo-data'
import { type KindRules, registerKind } from '../undo-handlers'

/**
 * Each registration pairs a kind of recorded change with the code that plays it forwards or, when
 * `isUndo` is set, takes it back. Formats, merges and hyperlinks are reversed from values in the
 * record itself. Removed, sorted and filled cells need a block of former contents, which travels
 * in `lost`. For removal and sorting, the forward run stores that block in the record, and a later
 * undo of the same record reads it.
 */
const lineFormatRules: KindRules<LineFormatData> = {
  data: LineFormatData,
  apply({ sheet, isUndo }, { index, isRow, property, to, before }) {
    const line = { index, isRow }
    const field = CellFormat.fields[property]
    if (isUndo) {
      // Undo ignores `property` and `to`, because `before` is enough to restore the line.
      restoreLineFormat(sheet, line, before)
    } else if (property === wholeFormat) {
      replaceLineFormat(sheet, line, to instanceof CellFormat ? styleCache.internFormat(to) : undefined)
    } else if (field) {
      const value = to === undefined ? undefined : field.kind.fromPlain(to)
      // An undefined `to` clears this part of the format. If `to` is given but `fromPlain` yields
      // undefined, the line stays unchanged, so a bad value isn't mistaken for a removal.
      if (value !== undefined || to === undefined) setLineFormatPart(sheet, line, field, value)
    }
  },
}
registerKind(ZylCH.Row.FormatPartChanged, lineFormatRules)
registerKind(ZylCH.Column.FormatPartChanged, lineFormatRules)

registerKind(ZylCH.Sheet.MergesChanged, {
  data: AreaChangeData,
  apply({ sheet, isUndo }, { range, isAdded = false }) {
    // Equal flags mean removal: undoing an addition (true, true) or redoing a removal (false,
    // false). Unequal flags add the area.
    if (range) (isAdded === isUndo ? removeMerge : addMerge)(sheet, range)
  },
})

registerKind(ZylCH.Sheet.HyperlinksChanged, {
  data: AreaChangeData,
  apply({ sheet, isUndo }, { range, isAdded = false, link }) {
    if (range && link) (isAdded === isUndo ? removeLink : addLink)(sheet, range, link)
  },
})

for (const kind of [ZylCH.Sheet.BlockRemoved, ZylCH.Cell.ContentsRemoved]) {
  registerKind(kind, {
    data: BoundsData,
    apply({ sheet, isUndo }, { range, lost }) {
      const before = replaceCells(sheet, range, cells => {
        // Only the removal of contents keeps the formats. For a removed block, the callback puts
        // nothing back.
        if (isUndo) lost?.block?.putBack(sheet)
        else if (kind === ZylCH.Cell.ContentsRemoved) cells.putFormatsBack(sheet)
      })
      // Undo must not store its block, since that would replace the saved contents with the
      // emptied cells.
      if (lost && !isUndo) lost.block = before
    },
  })
}

registerKind(ZylCH.Sheet.RangeSorted, {
  data: ReorderData,
  apply({ sheet, isUndo }, data) {
    const order = LineOrder.of(isUndo ? data.reverse() : data)
    if (!order) return
    const { lost } = data
    // Without a saved block, undo falls through and applies the reversed order to the present
    // lines instead.
    if (isUndo && lost?.block) {
      restoreLines(sheet, order, lost.block)
    } else {
      const before = reorderLines(sheet, order)
      if (lost && !isUndo) lost.block = before
    }
  },
})

registerKind(ZylCH.Cell.FormatsChanged, {
  data: FormatsChangeData,
  apply({ sheet, isUndo }, data) {
    if (isUndo) data.before?.putBack(sheet)
    else changeFormatsAgain(sheet, data)
  },
})

/** Restores the former contents of a filled range. */
function takeFillBack(sheet: Worksheet, { range, lost }: ValuesFillData | FormulaFillData): void {
  if (range) replaceCells(sheet, range, () => lost?.block?.putBack(sheet))
}

registerKind(ZylCH.Cell.ValuesFilled, {
  data: ValuesFillData,
  apply({ sheet, isUndo }, data) {
    if (isUndo) takeFillBack(sheet, data)
    else refillWithValues(sheet, data)
  },
})

registerKind(ZylCH.Cell.FormulaFilled, {
  data: FormulaFillData,
  apply({ sheet, isUndo }, data) {
    if (isUndo) takeFillBack(sheet, data)
    else refillWithFormula(sheet, data)
  },
  formula: {
    get: ({ text }) => text,
    // The text is set on a copy, so the recorded data keeps its own.
    with: (data, text) => Object.assign(data.copy(), { text }),
  },
})
