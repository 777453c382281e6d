import type { RecordedField } from '../../../common/base/records/recorded-fields'
import { addToContent, dropFromContent } from '../../text/containers/container-items'
import { moveCursorTo } from '../../text/paragraph/content-correction'
import { isTracked } from '../../text/run/run-review'
import { removeSelectedIn } from '../equation-removal'
import { slotEdge } from '../slot/slot-cursor'
import { GridAction, MathAlignment, MathSpacing } from '../math-kinds'
import type { CMathSlot } from '../slot/math-slot'
import { CMathBorderBoxObj } from './border-box'
import { CMathEquationArray } from './equation-array'
import { CMathGroupChar } from './group-character'
import { CMathMatrixObj } from './matrix'
import { addMatrixColumn, matrixColumnAlignment, removeMatrixColumn, setMatrixColumnAlign } from './matrix-columns'
import { createArgument, type CMathObject } from './math-object'
import {
  CMathBorderBoxInfo,
  CMathEqArrayInfo,
  CMathGroupCharInfo,
  CMathMatrixInfo,
  CMathNaryInfo,
  columnUnit,
  twipsPerPoint,
  type MathObjectInfo,
} from './menu-values'
import { CMathLargeOperator } from './nary-operator'
import {
  borderBoxFields,
  equationArrayFields,
  groupCharFields,
  MathSide,
  matrixFields,
  naryFields,
  CMathMatrixColumnProps,
  type CMathMatrixProps,
} from './object-props'
import { mostSpacing } from './row-spacing'

/**
 * Applies the values of the equation menu to an object. Undefined values and values for another kind of object are
 * ignored.
 */
export function applyObjectInfo(object: CMathObject, info: MathObjectInfo): void {
  if (object instanceof CMathMatrixObj) {
    if (info instanceof CMathMatrixInfo) applyToMatrix(object, info)
  } else if (object instanceof CMathEquationArray) {
    if (info instanceof CMathEqArrayInfo && !(info instanceof CMathMatrixInfo)) applyToArray(object, info)
  } else if (object instanceof CMathLargeOperator) {
    if (info instanceof CMathNaryInfo) applyToOperator(object, info)
  } else if (object instanceof CMathGroupChar) {
    if (info instanceof CMathGroupCharInfo && info.side !== undefined) moveGroupSign(object, info.side)
  } else if (object instanceof CMathBorderBoxObj && info instanceof CMathBorderBoxInfo) applyToBox(object, info)
}

/** Sets a recorded field, unless it has the value already or `value` is undefined. An unset field counts as `usual`. */
function change<Target extends CMathObject, Value>(
  target: Target,
  field: RecordedField<Target, Value | undefined>,
  value: Value | undefined,
  usual: Value,
): void {
  if (value !== undefined && value !== (field.get(target) ?? usual)) field.set(target, value)
}

interface StoredSpacing {
  readonly rule: MathSpacing
  readonly value: number
}

/**
 * Converts a spacing of the equation menu to the stored one. Returns undefined if the spacing is invalid. `unit` is the
 * number that the menu shows for a stored multiple of 1.
 */
function storedSpacing(rule: MathSpacing | undefined, shown: number | undefined, unit: number) {
  if (rule === undefined) return undefined
  const spacing = (value: number): StoredSpacing => ({ rule, value })
  if (rule !== MathSpacing.Exactly && rule !== MathSpacing.Multiple) return spacing(0)
  if (shown === undefined || !(shown >= 0)) return undefined
  if (rule === MathSpacing.Exactly) {
    const twips = shown * twipsPerPoint
    return Number.isInteger(shown) && twips <= mostSpacing.exactly ? spacing(twips) : undefined
  }
  const value = Math.round(shown / unit)
  return value <= mostSpacing.multiple ? spacing(value) : undefined
}

function applyToArray(array: CMathEquationArray, info: CMathEqArrayInfo): void {
  const { baseAlignment, rowSpacingRule, rowSpacing, actions } = info
  change(array, equationArrayFields.baseAlignment, baseAlignment, MathAlignment.Centre)
  const spacing = storedSpacing(rowSpacingRule, rowSpacing, 1 / 2)
  if (spacing) {
    change(array, equationArrayFields.rowSpacingRule, spacing.rule, MathSpacing.Single)
    change(array, equationArrayFields.rowSpacing, spacing.value, 0)
  }
  const { index } = array.cursor
  if (actions & GridAction.RemoveRow) removeSlots(array, [index])
  if (actions & GridAction.AddRow) addSlots(array, [actions & GridAction.RowBefore ? index : index + 1])
}

function applyToMatrix(matrix: CMathMatrixObj, info: CMathMatrixInfo): void {
  const { baseAlignment, columnAlignment, columnSpacing, hidesPlaceholders } = info
  change(matrix, matrixFields.baseAlignment, baseAlignment, MathAlignment.Centre)
  change(matrix, matrixFields.hidesPlaceholders, hidesPlaceholders, false)
  const rowSpacing = storedSpacing(info.rowSpacingRule, info.rowSpacing, 1 / 2)
  if (rowSpacing) {
    change(matrix, matrixFields.rowSpacingRule, rowSpacing.rule, MathSpacing.Single)
    change(matrix, matrixFields.rowSpacing, rowSpacing.value, 0)
  }
  const gap = storedSpacing(info.columnGapRule, info.columnGap, columnUnit / 100)
  if (gap) {
    change(matrix, matrixFields.columnGapRule, gap.rule, MathSpacing.Single)
    change(matrix, matrixFields.columnGap, gap.value, 0)
  }
  const least = storedSpacing(MathSpacing.Exactly, columnSpacing, 1)
  change(matrix, matrixFields.columnSpacing, least?.value, 0)
  const { column } = matrix.currentCell
  if (columnAlignment !== undefined && columnAlignment !== matrixColumnAlignment(matrix.props, column)) {
    changeColumns(matrix, props => setMatrixColumnAlign(props, columnAlignment, column))
  }
  changeCells(matrix, info.actions)
}

/** Adds or removes a row or a column at the cursor. The last remaining row and column can't be removed. */
function changeCells(matrix: CMathMatrixObj, actions: number): void {
  const { row, column } = matrix.currentCell
  const { rows, columnCount } = matrix
  const rowFrom = (first: number): readonly number[] => Array.from({ length: columnCount }, (_, i) => first + i)
  if (actions !== 0 && !matrix.props.columns?.length) changeColumns(matrix)
  const inEachRow = (index: number): readonly number[] => rows.map((_, i) => i * columnCount + index)
  if (actions & GridAction.RemoveRow && rows.length > 1) removeSlots(matrix, rowFrom(row * columnCount))
  else if (actions & GridAction.AddRow) {
    const first = (actions & GridAction.RowBefore ? row : row + 1) * columnCount
    addSlots(
      matrix,
      Array.from({ length: columnCount }, () => first),
    )
  } else if (actions & GridAction.RemoveColumn && columnCount > 1) {
    if (removeSlots(matrix, inEachRow(column))) changeColumns(matrix, props => removeMatrixColumn(props, column))
  } else if (actions & GridAction.AddColumn) {
    changeColumns(matrix, props => addMatrixColumn(props, column))
    addSlots(matrix, inEachRow(actions & GridAction.ColumnBefore ? column : column + 1))
  }
}

function changeColumns(matrix: CMathMatrixObj, change: (props: CMathMatrixProps) => void = () => {}): void {
  const props = matrix.props.copy()
  // Damaged files can lack the columns. They are then derived from the number of cells.
  if (!props.columns?.length) props.columns = [new CMathMatrixColumnProps({ count: matrix.columnCount })]
  change(props)
  matrixFields.columns.set(matrix, props.columns)
}

/**
 * Inserts an empty slot before each of the given indexes, which refer to the content before the change. Moves the
 * cursor to the first new slot.
 */
function addSlots(object: CMathObject, indexes: readonly number[]): void {
  for (const index of indexes.toReversed()) addToContent(object, index, [createArgument(object)])
  moveCursorInto(object, indexes[0] ?? 0)
}

/**
 * Removes slots, and returns whether they are gone. If no slot would be left, nothing is removed. While changes are
 * tracked, all slots stay if some of their text can only be marked as removed.
 */
function removeSlots(object: CMathObject, indexes: readonly number[]): boolean {
  if (indexes.length >= object.content.length) return false
  const isRemoved = !isTracked(object.paragraph) || isEmptied(indexes.flatMap(index => object.arguments[index] ?? []))
  if (isRemoved) for (const index of indexes.toReversed()) dropFromContent(object, index)
  moveCursorInto(object, Math.min(indexes[0] ?? 0, object.content.length - 1))
  return isRemoved
}

/** Removes the content of slots. Returns false if some of it stays, because it is only marked as removed. */
function isEmptied(slots: readonly CMathSlot[]): boolean {
  for (const slot of slots) {
    slot.selectAll(1)
    removeSelectedIn(slot)
    slot.correctContent()
  }
  return slots.every(slot => slot.isEmpty())
}

function moveCursorInto(object: CMathObject, index: number): void {
  const slot = object.arguments[index]
  const start = slot && slotEdge(slot, 'start')
  if (object.paragraph && start) moveCursorTo(object.paragraph, start)
}

function applyToOperator(operator: CMathLargeOperator, { limits, hidesLower, hidesUpper }: CMathNaryInfo): void {
  if (limits !== undefined && !operator.isInline) naryFields.limits.set(operator, limits)
  change(operator, naryFields.hidesLower, hidesLower, false)
  change(operator, naryFields.hidesUpper, hidesUpper, false)
  const current = operator.arguments[operator.cursor.index]
  if (current && operator.isArgumentHidden(current)) moveCursorInto(operator, operator.breakableArgument)
}

/** Pairs of characters for above and below a text, as code points. */
const forms = ['⏜⏝', '⏞⏟'].map(pair => Array.from(pair, sign => sign.charCodeAt(0)))

/** Moves a brace or similar character above or below its text. The text stays on the baseline. */
function moveGroupSign(group: CMathGroupChar, side: MathSide): void {
  const { props } = group
  if (side === (props.side ?? MathSide.Bottom)) return
  const sign = props.sign ?? forms[1]?.[1]
  const pair = forms.find(signs => sign !== undefined && signs.includes(sign))
  groupCharFields.side.set(group, side)
  groupCharFields.base.set(group, side === MathSide.Top ? MathSide.Bottom : MathSide.Top)
  groupCharFields.sign.set(group, pair?.[side] ?? props.sign)
}

function applyToBox(box: CMathBorderBoxObj, info: CMathBorderBoxInfo): void {
  const sides = ['hidesTop', 'hidesBottom', 'hidesLeft', 'hidesRight'] as const
  for (const side of sides) change(box, borderBoxFields[side], info[side], false)
  const strikes = [
    [borderBoxFields.strikesAcross, info.hidesStrikeAcross],
    [borderBoxFields.strikesDown, info.hidesStrikeDown],
    [borderBoxFields.strikesRising, info.hidesStrikeRising],
    [borderBoxFields.strikesFalling, info.hidesStrikeFalling],
  ] as const
  for (const [field, isHidden] of strikes) change(box, field, isHidden === undefined ? undefined : !isHidden, false)
}
