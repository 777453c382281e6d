/*
 * Checks numbering on a real table of definitions and lists, from the parsing of level texts to
 * counting, links through numbering styles, style bindings and undo. The helpers build
 * definitions, lists and paragraphs with defaults, so that each test states only what differs.
 * Edits reach the history that was last passed to useHistory without being handed it, which is why
 * a new history and table are set up before each test and why one test installs its own. Expected
 * numbers come from feeding paragraphs to a calculator in document order, since each result
 * depends on the paragraphs before it.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { expectStoredForms } from '../../../../../test/random-records'
import { History, useHistory } from '../../../common/base/history/history'
import { MemoryStream } from '../../../common/base/memory-stream'
import { levelIndexes } from '../props/levels'
import { listRef, noList, type CListRef } from '../props/list-ref'
import { CReviewInfo, ReviewType, c_oZylRevisionsMove } from '../props/review-info'
import { CRunProps } from '../props/run-props'
import { CStyleCollection } from '../styles/style-collection'
import { parseLevelText } from './level-text'
import { CListDefinition, CListDefinitionProps, listKeyText } from './list-definition'
import { CListInstance, CListInstanceProps } from './list-instance'
import { CListLevel, Restart } from './list-level'
import { definitionFields, overrideLevel, setListLevel } from './numbering-changes'
import { CListNumberingCalc, type NumberedParagraph } from './numbering-calc'
import { NumberingFormat } from './numbering-format'
import { CNumberingTable } from './numbering-table'
import { bindStyleToLevel } from './style-binding'

const { decimal, lowerRoman } = NumberingFormat
let undoHistory: History
let table: CNumberingTable

beforeEach(() => {
  undoHistory = useHistory(new History())
  table = new CNumberingTable()
})

/**
 * Creates a definition with all nine levels. A level's own fields are spread after the decimal
 * format and so override it, and levels beyond the end of the array are plain decimal ones.
 */
function addDefinition(levels: readonly Partial<CListLevel>[] = []): CListDefinition {
  const Levels = levelIndexes.map(level => new CListLevel({ Format: decimal, ...levels[level] }))
  const definition = new CListDefinition(new CListDefinitionProps({ Levels }))
  table.add(definition)
  return definition
}

/**
 * The default is evaluated at each call, also when undefined is passed, so such a list gets a
 * definition of its own and shares no numbers with other lists.
 */
function addList(definition = addDefinition()): CListInstance {
  const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
  table.add(list)
  return list
}

/**
 * Without other fields, the paragraph is in the same list before and after tracked changes, so it
 * counts in both numberings.
 */
function paragraph(numPr: CListRef | undefined, fields: Partial<NumberedParagraph> = {}): NumberedParagraph {
  return { numPr, numPrBefore: numPr, reviewInfo: undefined, isEmptySectionEnd: false, ...fields }
}

// Placeholders count levels from 1, the parsed items from 0. In the second row, %3 lies below the
// deepest allowed level 1 and stays as two characters, while %%1 is a plain percent sign followed
// by level 0.
test.each([
  ['%1.%2.', 1, [0, '.', 1, '.']],
  ['%3 %%1', 1, ['%', '3', ' ', '%', 0]],
  ['§%9', 8, ['§', 8]],
])('parses the level text %s', (text, deepest, items) => {
  expect(parseLevelText(text, deepest)).toEqual(items)
})

describe('counting', () => {
  /** Returns the numbers of paragraphs with these levels, such as "1 1.1 1.2". */
  function count(list: CListInstance, levels: readonly number[]): string {
    const calc = new CListNumberingCalc(table)
    // The result can hold numbers of deeper levels too, so it is cut after the paragraph's own
    // level: at level 1, two numbers remain.
    const numbers = levels.map(level =>
      calc.processParagraph(paragraph(listRef(list.id, level)))?.current?.slice(0, level + 1),
    )
    return numbers.map(shown => shown?.join('.')).join(' ')
  }

  // In the row with Restart: 1, the third level goes from 1.1.1 to 1.2.2, because an item of the
  // second level does not restart it. The next item of the first level does, which gives 2.1.1.
  test.each<[string, readonly Partial<CListLevel>[], readonly number[], string]>([
    ['a level starts again after an item of a higher level', [], [0, 1, 1, 0, 1], '1 1.1 1.2 2 2.1'],
    ['levels without items show their first number', [], [2, 2, 0, 2], '1.1.1 1.1.2 2 2.1.1'],
    [
      'a level that never restarts continues its numbers',
      [{}, { Restart: Restart.Never }],
      [0, 1, 0, 1],
      '1 1.1 2 2.2',
    ],
    [
      'a level can restart only after items of the first level',
      [{}, {}, { Restart: 1 }],
      [0, 1, 2, 1, 2, 0, 2],
      '1 1.1 1.1.1 1.2 1.2.2 2 2.1.1',
    ],
    ['a list can start at 0', [{ Start: 0 }, { Start: 5 }], [0, 1, 0, 1], '0 0.5 1 1.5'],
  ])('%s', (_, levels, paragraphs, numbers) => {
    expect(count(addList(addDefinition(levels)), paragraphs)).toBe(numbers)
  })

  test("lists of one definition continue each other's numbers, except once at a list with its own first number", () => {
    const definition = addDefinition()
    const lists = [addList(definition), addList(definition), addList()]
    overrideLevel(lists[1]!, 0, { Start: 7 })
    const calc = new CListNumberingCalc(table)
    // The third paragraph belongs to another definition and starts at 1 without disturbing the
    // count. The overridden list then jumps from 2 to 7, the first list goes on with 8, and the
    // overridden one gets 9 because its start number has already been used.
    const numbers = [0, 0, 2, 1, 0, 1].map(
      index => calc.processParagraph(paragraph(listRef(lists[index]!.id, 0)))?.current?.[0],
    )
    expect(numbers).toEqual([1, 2, 1, 7, 8, 9])
  })

  test('numbering can continue from any paragraph, any number of times', () => {
    const definition = addDefinition()
    const [plain, restarted] = [addList(definition), addList(definition)]
    overrideLevel(restarted, 0, { Start: 1 })
    const first = new CListNumberingCalc(table).processParagraph(paragraph(listRef(plain.id, 0)))!
    // The row for the restarted list is there twice to show that continuing from `first` leaves it
    // unchanged. After number 1, the plain list gives 2 and 3, while the restarted one gives 1 and
    // 2.
    for (const [list, numbers] of [
      [plain, [2, 3]],
      [restarted, [1, 2]],
      [restarted, [1, 2]],
    ] as const) {
      const calc = new CListNumberingCalc(table)
      calc.goOnFrom(first)
      const item = paragraph(listRef(list.id, 0))
      expect([calc.processParagraph(item)?.current?.[0], calc.processParagraph(item)?.current?.[0]]).toEqual(numbers)
    }
  })

  test('tracked additions count only in the current numbering, and tracked removals only in the previous one', () => {
    const [list, other] = [addList(), addList()]
    const inList = listRef(list.id, 0)
    const review = (Type: ReviewType, MoveType?: c_oZylRevisionsMove) => ({
      reviewInfo: new CReviewInfo({ Type, MoveType }),
    })
    const calc = new CListNumberingCalc(table)
    const numbers = [
      paragraph(inList),
      paragraph(inList, review(ReviewType.Added)),
      paragraph(inList, review(ReviewType.Removed)),
      paragraph(inList, review(ReviewType.Removed, c_oZylRevisionsMove.MoveFrom)),
      paragraph(inList, { isEmptySectionEnd: true }),
      paragraph(noList),
      paragraph(listRef('no list has this id', 0)),
      paragraph(listRef(other.id, 0), { numPrBefore: inList }),
      paragraph(undefined, { numPrBefore: inList }),
      paragraph(inList),
    ].map(item => {
      const result = calc.processParagraph(item)
      // A paragraph without any result stays undefined here, which differs from a pair in which
      // one of the numbers is missing.
      return result && [result.current?.[0], result.previous?.[0]]
    })
    const none = undefined
    // The current numbers of the list are 1, 2 and 3, and the previous ones 1 to 5. The source of
    // a move counts in neither, so the paragraph that changed lists has the previous number 3,
    // right after the removed one with 2. Its current number is 1, from the other list.
    expect(numbers).toEqual([[1, 1], [2, none], [none, 2], none, none, none, none, [1, 3], [none, 4], [3, 5]])
  })
})

test('other definitions can use the levels of a numbering style', () => {
  const owner = addDefinition([{ Format: lowerRoman }])
  const borrower = addDefinition()
  definitionFields.StyleLink.set(owner, 'outline')
  const list = addList(borrower)
  // This must be checked before the borrower names the numbering style. From then on, the shared
  // name leads to the owner's levels, and the borrower's decimal format gives way to the Roman
  // one.
  expect(list.definition).toBe(borrower)
  definitionFields.NumStyleLink.set(borrower, 'outline')
  expect(list.getLevel(0).Format).toBe(lowerRoman)
})

test('changing or removing a list or definition updates the paragraphs of all affected lists', () => {
  let heard: string[] = []
  const changes = new History({
    getSelectionState: () => undefined,
    setSelectionState: () => {},
    removeSelection: () => {},
    getAllParagraphs: () => [],
    getParagraphsByList(id, level) {
      // Only the first level is noted, so a list that is asked about at several levels appears
      // once.
      if (level === 0) heard.push(id)
      return []
    },
  })
  useHistory(changes)
  const [owner, borrower] = [addDefinition(), addDefinition()]
  // No definition has this name yet. The owner gets it in a later step, which then changes the
  // levels of the borrowing list as well as those of the owner's own list.
  definitionFields.NumStyleLink.set(borrower, 'outline')
  const [plain, borrowing, other] = [addList(owner), addList(borrower), addList()]
  const heardOf = (step: () => void) => {
    changes.getRecalcData()
    changes.createPoint()
    step()
    // Emptied after the step, so that only the lists asked about by the final getRecalcData are
    // returned.
    heard = []
    changes.getRecalcData()
    return heard
  }
  expect(heardOf(() => overrideLevel(other, 0, { Start: 3 }))).toEqual([other.id])
  expect(heardOf(() => definitionFields.StyleLink.set(owner, 'outline'))).toEqual([plain.id, borrowing.id])
  expect(heardOf(() => table.remove(plain))).toEqual([plain.id])
  expect(heardOf(() => table.remove(borrower))).toEqual([borrowing.id])
})

test('list definitions are equal if their formatting and marker texts are, even if only one has legal numbering', () => {
  const definitions = [{}, { IsLegal: true }, { TextPr: new CRunProps({ Bold: true }) }, { LvlText: ['a'] }].map(
    level => addDefinition([level]),
  )
  expect(definitions.map(definition => definition.isEqual(definitions[0]!))).toEqual([true, true, false, false])
  // Each of the nine levels adds its format, a colon and its marker text, which only the first
  // level has here.
  expect(listKeyText(definitions[3]!)).toBe(`decimal:a${'decimal:'.repeat(8)}`)
})

describe('binding a style to a list level', () => {
  let styles: CStyleCollection
  let ids: readonly string[]

  beforeEach(() => {
    styles = new CStyleCollection()
    ids = [0, 1].map(level => styles.headingStyleId(level))
  })

  /**
   * Returns the level that each style names, and for each of the first two levels the index of the style that it names.
   */
  function bindings(list: CListInstance): unknown {
    // A style that names no list, or a different one, gives false. A level that names neither of
    // the two styles gives -1.
    const levels = ids.map(id => styles.get(id)?.props.ParaPr.NumPr).map(numPr => numPr?.NumId === list.id && numPr.Lvl)
    return [levels, [0, 1].map(level => ids.indexOf(list.getLevel(level).PStyle ?? ''))]
  }

  test('a style that is bound to another level leaves its old level free for another style', () => {
    const list = addList()
    // Level 1 now belongs to the list itself and level 0 to its definition, so the bindings below
    // have to work in both places.
    overrideLevel(list, 1, { Level: new CListLevel() })
    bindStyleToLevel(list, 0, ids[0], styles)
    expect(bindings(list)).toEqual([
      [0, false],
      [0, -1],
    ])
    // The style moves from level 0 to level 1. Level 0 must drop its name, or two levels would
    // claim the same style.
    bindStyleToLevel(list, 1, ids[0], styles)
    expect(bindings(list)).toEqual([
      [1, false],
      [-1, 0],
    ])
    bindStyleToLevel(list, 0, ids[1], styles)
    expect(bindings(list)).toEqual([
      [1, 0],
      [1, 0],
    ])
    bindStyleToLevel(list, 1, undefined, styles)
    // The highest level is 8, so this call must change nothing, and the first style stays without
    // a list.
    bindStyleToLevel(list, 9, ids[0], styles)
    expect(bindings(list)).toEqual([
      [false, 0],
      [1, -1],
    ])
  })

  test('a style that was bound to another list stays there when its old level is bound again', () => {
    const definition = addDefinition()
    const [list, other] = [addList(definition), addList(definition)]
    bindStyleToLevel(list, 0, ids[0], styles)
    bindStyleToLevel(other, 1, ids[0], styles)
    // By now the first style names the other list. Replacing it at its old level must not clear
    // that reference. Both lists show the same style names at their levels because they share one
    // definition.
    bindStyleToLevel(list, 0, ids[1], styles)
    expect([bindings(list), bindings(other)]).toEqual([
      [
        [false, 0],
        [1, 0],
      ],
      [
        [1, false],
        [1, 0],
      ],
    ])
  })

  test('undoing and redoing random edits restores the same bytes', () => {
    const random = new Random(21)
    const changeCounts = new Set<number>()
    const bytes = () => {
      const stream = new MemoryStream()
      for (const object of [table, styles, ...table.items, ...styles.items]) object.writeRecord(stream)
      changeCounts.add(table.changeCount)
      return stream.getData().slice()
    }
    const withoutLevels = new CListDefinition()
    table.add(withoutLevels)
    addList(withoutLevels)
    const before = bytes()
    // All random edits belong to this one point, so a single undo has to return to the bytes taken
    // just before it.
    undoHistory.createPoint()
    for (let step = 0; step < 300; step++) {
      // Lists can run out through removals, and a new one is then added to go on with.
      const list = table.lists[random.below(table.lists.length)] ?? addList()
      const level = random.below(levelIndexes.length)
      const changed = new CListLevel({ Start: random.below(5), LvlText: [level, random.pick('.', ')')] })
      // Picks one edit and runs only that one. There are two heading styles, so an index of 2
      // passes undefined and unbinds the level. Removal happens in a third of its turns, which
      // lets the table grow, and takes the list itself if it has no definition.
      random.pick(
        () => setListLevel(list, level, changed),
        () => overrideLevel(list, level, random.pick({ Start: step }, { Level: changed }, { Level: undefined })),
        () => bindStyleToLevel(list, level, ids[random.below(3)], styles),
        () => addList(random.pick(list.definition, undefined)),
        () => random.below(3) === 0 && table.remove(random.pick(list, list.definition ?? list)),
      )()
    }
    const after = bytes()
    undoHistory.undo()
    expect(bytes()).toEqual(before)
    undoHistory.redo()
    expect(bytes()).toEqual(after)
    // The bytes were taken four times: before and after the edits, after undo and after redo. Each
    // time the count was a new one, so undo does not bring back an earlier count.
    expect(changeCounts.size).toBe(4)
  })
})

test('list levels are unchanged after they are written and read', () => {
  expectStoredForms(CListLevel, new Random(3), 500, { isCorrected: true })
})
