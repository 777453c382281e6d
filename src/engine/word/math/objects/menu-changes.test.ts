/*
 * Checks how values of the equation menu change math objects, and that undo restores them. Most
 * tests build an object in a paragraph with one letter per slot, apply a menu value that has only
 * the tested fields, and compare the letters or stored properties. The cursor matters, because
 * rows and columns are added or removed where it stands. Each test starts with a reset engine and
 * a new history.
 */
import { beforeEach, expect, test } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import type { FieldRecord } from '../../../common/base/records/records'
import { resetEngine } from '../../../common/base/reset-engine'
import { insertContentItems, runsOf } from '../../text/paragraph/paragraph-content'
import { moveCursorTo } from '../../text/paragraph/content-correction'
import { textParagraph } from '../../text/paragraph/paragraph.test-model'
import { ReviewType } from '../../text/props/review-info'
import { trackChanges } from '../../text/props/track-changes-state'
import { addText } from '../../text/run/run-content'
import { CEquation, createEquation } from '../all-math'
import { GridAction, MathKind, MathAlignment, MathSpacing } from '../math-kinds'
import { createMathSlot } from '../slot/math-slot'
import { slotEdge } from '../slot/slot-cursor'
import { isObject } from '../slot/slot-layout'
import { buildMathObject, type CMathObject } from './math-object'
import { CMathMatrixObj } from './matrix'
import { setMatrixColumnAlign } from './matrix-columns'
import { applyObjectInfo } from './menu-changes'
import {
  CMathBorderBoxInfo,
  CMathEqArrayInfo,
  CMathGroupCharInfo,
  CMathMatrixInfo,
  infoOf,
  type MathObjectInfo,
} from './menu-values'
import { CMathMatrixColumnProps, CMathMatrixProps, MathSide } from './object-props'

let history: History
beforeEach(() => {
  resetEngine()
  history = useHistory(new History())
})

/**
 * Puts an object into a new paragraph, with one of the letters in each slot, and moves the cursor to the letter `at`.
 */
function open(kind: MathKind, letters: string, at = letters.charAt(0), props?: FieldRecord): CMathObject {
  // The object is built outside the history, so a later undo reverts only the tested change and
  // keeps the letters.
  return runWithoutHistory(() => {
    const slots = Array.from(letters, letter => {
      const slot = createMathSlot()
      addText(slotEdge(slot, 'start')!.run, letter)
      return slot
    })
    const object = buildMathObject(kind, { slots, props: props?.share() })
    const paragraph = textParagraph('/')
    insertContentItems(paragraph, 1, [createEquation(createMathSlot().fill([object]))])
    // Finds the first slot with the letter, so the letters should differ from each other.
    moveCursorTo(paragraph, slotEdge(slots[letters.indexOf(at)]!, 'start')!)
    return object
  })
}

/**
 * Starts a new history point, so that one undo reverts one call. Fields that aren't in `changes`
 * stay undefined in a new `info` and are ignored.
 */
const apply = (object: CMathObject, info: MathObjectInfo, changes: Partial<MathObjectInfo>): void => {
  history.createPoint()
  applyObjectInfo(object, Object.assign(info, changes))
}

const threeColumns = (): CMathMatrixProps =>
  new CMathMatrixProps({ columns: [new CMathMatrixColumnProps({ count: 3, alignment: MathAlignment.End }).share()] })

// The cursor is at b, in row 0 and column 1, and `_` stands for an empty cell. Adding a column
// after it inserts before the old indexes 2 and 5, which gives `ab_c de_f`.
test.each([
  ['adding a row after the cursor', GridAction.AddRow, 'abc ___ def'],
  ['adding a row before the cursor', GridAction.AddRow | GridAction.RowBefore, '___ abc def'],
  ['removing the row at the cursor', GridAction.RemoveRow, 'def'],
  ['adding a column after the cursor', GridAction.AddColumn, 'ab_c de_f'],
  ['adding a column before the cursor', GridAction.AddColumn | GridAction.ColumnBefore, 'a_bc d_ef'],
  ['removing the column at the cursor', GridAction.RemoveColumn, 'ac df'],
])('%s changes the cells of a matrix, and can be undone and redone', (_, actions, expected) => {
  const matrix = open(MathKind.Matrix, 'abcdef', 'b', threeColumns())
  if (!(matrix instanceof CMathMatrixObj)) throw new Error('This is no matrix')
  const shown = () => matrix.rows.map(row => row.map(slot => slot.toLinearText() || '_').join('')).join(' ')
  apply(matrix, new CMathMatrixInfo(), { actions })
  expect(shown()).toBe(expected)
  // Undo must restore the column count along with the cells. If the count stayed at 4 after adding
  // a column, the six letters would read `abcd ef`.
  history.undo()
  expect(shown()).toBe('abc def')
  history.redo()
  expect(shown()).toBe(expected)
})

test.each([
  ['row', GridAction.RemoveRow, 'abc'],
  ['column', GridAction.RemoveColumn, 'be'],
])('while changes are tracked, the text in a removed %s of a matrix is only marked', (_, actions, removed) => {
  const matrix = open(MathKind.Matrix, 'abcdef', 'b', threeColumns())
  // Tracking starts after the matrix is built, so the letters are already there as untracked text.
  Object.assign(trackChanges, { isOn: true, userId: 'a' })
  apply(matrix, new CMathMatrixInfo(), { actions })
  const marked = matrix.arguments.filter(slot => [...runsOf(slot)].some(run => run.reviewType === ReviewType.Removed))
  expect(marked.map(slot => slot.toLinearText()).join('')).toBe(removed)
  // A cell whose text is only marked must stay, and then the whole row or column stays with it.
  expect(matrix.arguments).toHaveLength(6)

  // The new row gets the cursor and has no text to mark, so it can really be removed: 6 cells
  // become 9, then 6 again.
  apply(matrix, new CMathMatrixInfo(), { actions: GridAction.AddRow })
  apply(matrix, new CMathMatrixInfo(), { actions: GridAction.RemoveRow })
  expect(matrix.arguments).toHaveLength(6)
})

test('adds rows and columns to a matrix without properties, whose only cell cannot be removed', () => {
  const matrix = open(MathKind.Matrix, 'a')
  if (!(matrix instanceof CMathMatrixObj)) throw new Error('This is no matrix')
  const { RemoveRow, RemoveColumn } = GridAction
  expect(new CMathMatrixInfo(matrix).emptyActions).toBe(RemoveRow | RemoveColumn)
  // The first action also stores a column count of 1. Without it, the count would be derived from
  // the cells, and the second cell would land in the same row. The sizes go from 1 by 1 to 2 by 1,
  // 2 by 2 and 3 rows by 2 columns.
  for (const actions of [GridAction.AddRow, GridAction.AddColumn, GridAction.AddRow]) {
    apply(matrix, new CMathMatrixInfo(), { actions })
  }
  expect(new CMathMatrixInfo(matrix).emptyActions).toBe(0)
  expect(matrix.rows.map(row => row.length)).toEqual([2, 2, 2])
})

test('gives a column in the middle of a matrix its own alignment', () => {
  const props = new CMathMatrixProps({ columns: [new CMathMatrixColumnProps({ count: 5 })] })
  // Column 2 splits the run of 5 into 2 before, 1 changed and 5 - 2 - 1 = 2 after. The props
  // aren't shared yet, so they can be changed in place.
  setMatrixColumnAlign(props, MathAlignment.Start, 2)
  expect(props.columns?.map(({ count, alignment }) => [count, alignment])).toEqual([
    [2, MathAlignment.Centre],
    [1, MathAlignment.Start],
    [2, MathAlignment.Centre],
  ])
})

test('ignores invalid row spacings of an equation array', () => {
  const rows = open(MathKind.EquationArray, 'ab')
  const spacing = (rowSpacingRule: MathSpacing, rowSpacing: number) => {
    apply(rows, new CMathEqArrayInfo(), { rowSpacingRule, rowSpacing })
    // `open` returns the general object type, so the field is read by its name.
    return Reflect.get(rows.props, 'rowSpacing') as unknown
  }
  // 3 points are stored as 3 * 20 = 60, and 1.5 lines as 3 half lines.
  expect([spacing(MathSpacing.Exactly, 3), spacing(MathSpacing.Multiple, 1.5)]).toEqual([60, 3])
  // Both values exceed the limits, so the 3 stored by the call before remains.
  expect([spacing(MathSpacing.Exactly, 31_681), spacing(MathSpacing.Multiple, 112)]).toEqual([3, 3])
})

test('changes the character of a brace with its side, and stores strikes as the inverse of what the menu has', () => {
  const group = open(MathKind.GroupCharacter, 'x')
  const move = (side: MathSide) => {
    apply(group, new CMathGroupCharInfo(), { side })
    return group.props.toObject()
  }
  // An unset side counts as the bottom, so the first move has to go to the top to have an effect.
  // The base takes the opposite side, which keeps the text on the baseline.
  expect(move(MathSide.Top)).toEqual({ sign: 0x23de, side: 'Top', base: 'Bottom' })
  expect(move(MathSide.Bottom)).toEqual({ sign: 0x23df, side: 'Bottom', base: 'Top' })
  const box = open(MathKind.BorderBox, 'x')
  apply(box, new CMathBorderBoxInfo(), { hidesTop: true, hidesStrikeRising: false })
  expect(box.props.toObject()).toEqual({ hidesTop: true, strikesRising: true })
  // A strike that was never set reads as hidden, hence `true` for the falling one.
  expect(infoOf(box)).toMatchObject({ hidesTop: true, hidesStrikeRising: false, hidesStrikeFalling: true })
})

// The number before the colon is the kind of an object inside the argument, and `|` separates its
// rows. The fraction keeps its two arguments, while the first one now holds the rows `a` and an
// empty one.
test.each([
  ['splits an argument into two rows', MathKind.Fraction, 'ab', ['4: a|', 'b']],
  ['adds a row after the last one', MathKind.EquationArray, 'ab', ['a', '', 'b']],
  ['leaves a matrix unchanged', MathKind.Matrix, 'ab', ['a', 'b']],
])('Enter %s, and undo restores the arguments', (_, kind, letters, expected) => {
  const object = open(kind, letters)
  const equation = object.paragraph?.content.find(item => item instanceof CEquation)
  const slot = object.arguments[0]!
  const shown = () =>
    object.arguments.map(argument => {
      const inner = argument.content.find(isObject)
      return inner
        ? `${inner.kind}: ${inner.arguments.map(row => row.toLinearText()).join('|')}`
        : argument.toLinearText()
    })
  // At the end of the first argument, the new row comes after `a` and takes no text with it.
  moveCursorTo(object.paragraph!, slotEdge(slot, 'end')!)
  history.createPoint()
  equation?.addLineAtCursor()
  expect(shown()).toEqual(expected)
  history.undo()
  expect(shown()).toEqual(Array.from(letters))
})
