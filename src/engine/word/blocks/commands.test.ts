/*
 * Runs container commands on short texts written in a notation and compares the outcome. In it `¶`
 * separates paragraphs, `|` is the cursor, `[` and `]` enclose the selection, and `<b;c>` is a
 * table with two cells. A test turns the notation into a container, calls commands on it, and
 * reads the result from paragraph properties, from queries or by `describe`, which writes the
 * notation back. Tests of styles and lists take their surroundings from a `TestContainer`, so that
 * a list added there is known to the container. No container is shared between tests.
 */
import { describe as suite, expect, test } from 'vitest'
import { LockCheck, LockCheckKind, LockType } from '../../common/base/co-editing/object-lock'
import { AutoNumberScheme, BulletType } from '../../common/base/constants/drawing-codes'
import { CBullet, CBulletType } from '../../common/drawing/format/bullets'
import { Table } from '../tables/table'
import type { BlockElement } from '../text/block-element'
import { compiledProps } from '../text/paragraph/compiled-props'
import { TestContainer } from '../text/paragraph/container.test-model'
import { CParagraph } from '../text/paragraph/paragraph'
import { paragraphFields } from '../text/paragraph/paragraph-changes'
import { setNumPr } from '../text/paragraph/paragraph-setters'
import { Jc } from '../text/props/paragraph-props'
import { CShading, ShdClear } from '../text/props/shading-border-measure'
import { themeColorFill, WordThemeColor } from '../text/props/theme-color-fill'
import '../text/registrations'
import { createTextElement } from '../text/run/run-content'
import { CTextPrItem } from '../text/run/text-pr-item'
import type { CBlockContainer } from './block-container'
import { isCursorAtStart, moveCursorToEnd, moveCursorToStart, setContentPosition } from './container-cursor'
import type { ContainerDocument, ContainerOwner } from './container-owner'
import { getSelectionBounds, selectAll } from './container-selection'
import { getSelectionState, setPositionState, setSelectionState } from './container-states'
import { addInlineTable, removeTable } from './container-table-commands'
import { addToParagraph } from './container-typing'
import { describe, textContainer } from './container.test-model'
import { addNewParagraph, removeSelected } from './enter-and-delete'
import {
  changeFontSize,
  changeIndentLevel,
  clearFormatting,
  setParagraphAlignment,
  setParagraphBullet,
  setParagraphIndent,
  setParagraphShading,
  setParagraphStyleByName,
} from './format-commands'
import { findNextItem, findParagraph } from './ordered-search'
import { getDirectTextProps, getSelectionTextProps } from './property-queries'
import { replaceTextBeforeCursor } from './replace-typed'
import { checkLock, collectSelectionInfo, getSelectedText } from './text-queries'

/**
 * Gives top-level paragraphs only. Tables are skipped, so an index here can differ from the index
 * in `content`, and paragraphs in cells have to be collected with `findParagraph`.
 */
const paragraphs = ({ content }: CBlockContainer): readonly CParagraph[] =>
  content.filter(element => element instanceof CParagraph)

/** Creates a text with styles and lists. `members` are added to its document. */
function inDocument(
  notation: string,
  members: Partial<ContainerDocument> = {},
): { container: CBlockContainer; source: TestContainer } {
  const source = new TestContainer()
  const { surroundings } = source
  // The cast hides that only `surroundings` and the given members exist. A command that reads
  // another member of the document gets undefined.
  const document = { surroundings, ...members } as ContainerDocument
  const owner: ContainerOwner = { id: 'owner', containerKind: 'comment', surroundings, document, onContentChanged() {} }
  return { container: textContainer(notation, owner), source }
}

// Guards the list of members twice: the type checker compares it with `BlockElement`, and the test
// compares it with a real paragraph.
test('a paragraph has all members that containers need', () => {
  // Members that a paragraph may lack. A name added here is no longer checked below.
  type Optional =
    | 'replaceCells'
    | 'markRemoved'
    | 'getTableProps'
    | 'isFloating'
    | 'previous'
    | 'next'
    | 'parent'
    | 'controls'
  // The `Record` type demands a key for each member that is not excluded, so a new member of
  // `BlockElement` fails type checking until it is listed here or above.
  const members: Record<Exclude<keyof BlockElement, Optional>, true> = {
    id: true,
    index: true,
    lock: true,
    placement: true,
    elementType: true,
    applyToAll: true,
    getContainers: true,
    getCurrentContainer: true,
    getCurrentParagraph: true,
    visitTargets: true,
    isEmpty: true,

    recalculatePart: true,
    getPartCount: true,
    getPartBounds: true,
    shiftPart: true,
    getMinMaxContentWidth: true,
    drawPart: true,
    drawSelectionOnPage: true,
    getDropPlace: true,
    refreshCursorPosition: true,
    isCursorAtStart: true,
    isCursorAtEnd: true,
    moveCursorToStart: true,
    moveCursorToEnd: true,
    moveCursorLeft: true,
    moveCursorRight: true,
    moveCursorUp: true,
    moveCursorDown: true,
    moveCursorToStartOfLine: true,
    moveCursorToEndOfLine: true,
    moveCursorIntoFirstLine: true,
    moveCursorIntoLastLine: true,
    moveCursorToPoint: true,
    setContentPosition: true,
    isSelectionUse: true,
    isSelectionEmpty: true,
    isSelectedAll: true,
    selectAll: true,
    removeSelection: true,
    turnSelection: true,
    extendSelectionToEdge: true,
    isPointInSelection: true,
    getSelectionBounds: true,
    getSelectionState: true,
    setSelectionState: true,
    removeSelected: true,
    checkLock: true,
    nextSearchResult: true,
    copy: true,
    acceptRevisions: true,
    rejectRevisions: true,
    collectRevisions: true,
    prepareForDeletion: true,
  }
  const paragraph = new CParagraph()
  // `in` also finds methods on the prototype. Comparing with an empty array makes a failure show
  // the names that are missing.
  expect(Object.keys(members).filter(name => !(name in paragraph))).toEqual([])
})

suite('formatting', () => {
  test('paragraph commands apply to all selected paragraphs, or to the whole text with applyToAll', () => {
    // The selection covers a part of the first two paragraphs and none of the third, which
    // therefore keeps an undefined alignment.
    const { container } = inDocument('a[b¶c]|¶d')
    setParagraphAlignment(container, Jc.Center)
    expect(paragraphs(container).map(({ pr }) => pr.Jc)).toEqual([Jc.Center, Jc.Center, undefined])
    container.applyToAll = true
    setParagraphStyleByName(container, 'heading 1')
    const id = container.surroundings?.styles.findIdByName('heading 1')
    expect(paragraphs(container).map(({ pr }) => pr.PStyle)).toEqual([id, id, id])
    // The flag belongs to the container alone. If it stayed set on a paragraph, later commands
    // could treat that paragraph as wholly selected.
    expect(paragraphs(container).some(({ applyToAll }) => applyToAll)).toBe(false)
  })

  test('with list markers selected, the font size applies to them and clearing the formatting does nothing', () => {
    const { container, source } = inDocument('a¶b¶c')
    const list = source.addList({})
    const [first, second, third] = paragraphs(container)
    // The second paragraph stays outside the list, to show that a command for markers passes over
    // the text between two items.
    for (const item of [first!, third!]) setNumPr(item, list.id)
    container.selectListItems(first!)
    const before = getSelectionTextProps(container)?.FontSize ?? 0
    changeFontSize(container, true)
    clearFormatting(container)
    // These sizes are read after `clearFormatting`, so the larger size of both items also proves
    // that clearing left them alone. A mark without a size counts as 0 and is never larger than
    // before.
    expect([first, second, third].map(item => item!.markPr.FontSize ?? 0).map(size => size > before)).toEqual([
      true,
      false,
      true,
    ])
    expect(getDirectTextProps(container)).toBeDefined()
    // Unlike the font size, the level changes only for the item given to `selectListItems`: the
    // first goes from 0 to 1, the third stays at 0.
    changeIndentLevel(container, true)
    expect([first!.numPr?.Lvl, third!.numPr?.Lvl]).toEqual([1, 0])
    removeSelected(container, 'backwards')
    // An item out of the list may have no `numPr` at all or one that says none; both count as
    // removed.
    expect([first!.numPr?.isNone ?? true, third!.numPr?.isNone ?? true]).toEqual([true, true])
  })

  test('in documents that shade text, shading a part of a paragraph does not shade the paragraph', () => {
    const shading = new CShading({ Value: ShdClear })
    // With `shadesText`, a partial selection puts the shading on the selected text, so it shows up
    // in the text properties and not in `pr.Shd`.
    const { container } = inDocument('a[b]|c', { shadesText: true })
    setParagraphShading(container, shading)
    expect(paragraphs(container)[0]!.pr.Shd).toBeUndefined()
    expect(getDirectTextProps(container)?.Shd?.Value).toBe(ShdClear)
    selectAll(container)
    // A themed shading comes first so that the second call has something to replace. The
    // comparison fails if the `Unifill` of the first one is left over.
    setParagraphShading(container, new CShading({ Unifill: themeColorFill(WordThemeColor.accent1) }))
    setParagraphShading(container, shading)
    expect(paragraphs(container)[0]!.pr.Shd).toEqual(shading)
  })

  suite('numbered bullets', () => {
    const { arabicPeriod, romanUcPeriod } = AutoNumberScheme
    // Without `startAt` the numbers begin at 1.
    const numbered = (autoNum: AutoNumberScheme, startAt?: number) =>
      new CBullet({ bulletType: new CBulletType({ type: BulletType.number, autoNum, startAt }) })

    /** Creates a text whose paragraphs have the given levels and bullets. */
    function bulletText(notation: string, items: readonly (readonly [level: number, bullet?: CBullet])[]) {
      const { surroundings } = new TestContainer()
      const owner: ContainerOwner = { id: 'owner', containerKind: 'shape', surroundings, onContentChanged() {} }
      const container = textContainer(notation, owner, { presentation: true })
      // `items` needs one entry for each paragraph, empty ones included; a missing entry throws
      // when it is destructured.
      paragraphs(container).forEach((item, i) => {
        const [level, bullet] = items[i]!
        // The properties are copied and replaced, not edited in place. `BulletNumbers` recognises
        // a change by comparing the `pr` objects themselves, so an edit inside the same object
        // would go unnoticed.
        item.pr = Object.assign(item.pr.copy(), { Lvl: level, Bullet: bullet }).share()
      })
      return container
    }
    const numbersOf = (container: CBlockContainer) => paragraphs(container).map(item => container.getNumbers(item)?.[0])

    test('continue the last number of their level, and start again after another kind of bullet', () => {
      const one = numbered(arabicPeriod)
      const container = bulletText('a|¶b¶c¶¶d¶e¶f¶g', [
        ...([
          [0, one],
          [1, one],
          [0, one],
          [0, one],
          [0, one],
        ] as const),
        ...([[0, numbered(romanUcPeriod, 4)], [0], [0, one]] as const),
      ])
      // b counts alone on level 1, and c returns to level 0 and continues a with 2. The empty
      // paragraph has no number but does not interrupt, so d gets 3. The Roman bullet has another
      // scheme and begins at its own 4. f has no bullet, which ends the run, so g begins at 1
      // again.
      expect(numbersOf(container)).toEqual([1, 1, 2, undefined, 3, 4, undefined, 1])
      moveCursorToEnd(container)
      addNewParagraph(container)
      // The new paragraph takes over the bullet of g, but needs a character before it is counted,
      // since empty paragraphs get no number.
      addToParagraph(container, createTextElement(0x78)!)
      expect(numbersOf(container).at(-1)).toBe(2)
    })

    test('continue from a new start number on the same level, up to another kind of bullet', () => {
      const container = bulletText('a|¶b¶c¶d', [
        ...([
          [0, numbered(arabicPeriod)],
          [1, numbered(arabicPeriod)],
        ] as const),
        ...([
          [0, numbered(arabicPeriod)],
          [0, numbered(romanUcPeriod)],
        ] as const),
      ])
      setParagraphBullet(container, numbered(arabicPeriod, 5))
      // c gets 6 only because the command changes its bullet too: `countBullets` continues a
      // number only if the start values agree, and a start of 5 above an unset one would give c a
      // 1. b on level 1 and the Roman d keep their own count.
      expect(numbersOf(container)).toEqual([5, 1, 6, 1])
    })
  })

  test('reads the font size of a paragraph mark that is selected alone', () => {
    // Only the paragraph mark is selected, with no text beside it, so the size has to be read from
    // the mark.
    const container = textContainer('a[¶]|b')
    addToParagraph(container, new CTextPrItem({ FontSize: 30 }))
    expect(getSelectionTextProps(container)?.FontSize).toBe(30)
  })

  test('reads the formatting that was chosen for the text typed next', () => {
    // Nothing is selected and nothing is typed afterwards, so the query has to report formatting
    // that no character has yet.
    const container = textContainer('a|')
    addToParagraph(container, new CTextPrItem({ Bold: true }))
    expect(getSelectionTextProps(container)?.Bold).toBe(true)
  })
})

test('a chosen style decides the outline level of a paragraph that had its own', () => {
  const { container } = inDocument('a|')
  const [title] = paragraphs(container)
  // Gives the paragraph an outline level of its own, which must not outlive the choice of a style.
  paragraphFields.ExtraParaValue.set(title!, 3)
  // Both styles are applied in turn to the same paragraph. Levels count from 0, so heading 2 gives
  // 1, and Normal gives none. A leftover own level would show as 3.
  const levels = ['heading 2', 'Normal'].map(name => {
    setParagraphStyleByName(container, name)
    return compiledProps(title!).ParaPr.outlineLevel
  })
  expect(levels).toEqual([1, undefined])
})

test('Enter at the end of a heading begins a paragraph in the style that follows headings', () => {
  const { container } = inDocument('a|b')
  setParagraphStyleByName(container, 'heading 1')
  // Set after the style, because choosing a style overrides the paragraph's own outline level.
  paragraphFields.ExtraParaValue.set(paragraphs(container)[0]!, 1)
  // This Enter splits the heading between a and b, and both halves keep style and level. Only the
  // next one, at the end of b, starts a paragraph without them.
  addNewParagraph(container)
  moveCursorToEnd(container)
  addNewParagraph(container)
  const { styles } = container.surroundings!
  const looks = paragraphs(container).map(({ pr }) => [
    pr.PStyle && styles.get(pr.PStyle)?.props.Name,
    pr.ExtraParaValue,
  ])
  expect(looks).toEqual([
    ['heading 1', 1],
    ['heading 1', 1],
    [undefined, undefined],
  ])
})

suite('lists', () => {
  test('Enter in an empty item moves it up one level, then out of the list', () => {
    const { container, source } = inDocument('a¶|')
    const list = source.addList({})
    const item = paragraphs(container)[1]!
    setNumPr(item, list.id, 1)
    const levels: (number | undefined)[] = []
    for (let i = 0; i < 3; i++) {
      addNewParagraph(container)
      levels.push(item.numPr?.isNone ? undefined : item.numPr?.Lvl)
    }
    // The item begins on level 1. The first Enter moves it to 0, the second takes it out of the
    // list, and only the third adds a paragraph, so two become three.
    expect([levels, container.content.length]).toEqual([[0, undefined, undefined], 3])
  })

  test('Backspace removes the marker first, then the indents, then the paragraph break', () => {
    const { container, source } = inDocument('a¶|b')
    const item = paragraphs(container)[1]!
    setNumPr(item, source.addList({}).id)
    removeSelected(container, 'backwards')
    expect([item.numPr?.isNone ?? true, describe(container)]).toEqual([true, 'a¶|b'])
    setParagraphIndent(container, { Left: 10, FirstLine: 5 })
    // Two presses use up the indents and the third joins the paragraphs. If they were joined a
    // press earlier, the last press would delete the a as well.
    for (let i = 0; i < 3; i++) removeSelected(container, 'backwards')
    expect(describe(container)).toBe('a|b')
  })

  test('a text without a document numbers its own items, including those in tables', () => {
    const source = new TestContainer()
    const { surroundings } = source
    const list = source.addList({})
    const owner: ContainerOwner = { id: 'o', containerKind: 'comment', surroundings, onContentChanged() {} }
    const container = textContainer('a¶<b;c>¶d', owner)
    const all: CParagraph[] = []
    // `push` returns the new length, which is never below 0, so the search doesn't stop and
    // collects the paragraphs in the cells too: a, b, c, d.
    findParagraph(container, paragraph => all.push(paragraph) < 0)
    for (const item of all) setNumPr(item, list.id)
    // Asks the parent of each item, since b and c lie in cells and not directly in the container.
    const numbers = () => all.map(item => item.parent?.getNumbers?.(item)?.[0])
    expect(numbers()).toEqual([1, 2, 3, 4])
    setNumPr(all[1]!, null)
    expect(numbers()).toEqual([1, undefined, 2, 3])
  })
})

suite('cursor', () => {
  test.each(['a[b¶c]|d', 'a|[b¶c]d', 'a¶b|c', '<a;b|>¶', '<a;b[c]|>¶'])(
    'restores the selection state of %s',
    notation => {
      const container = textContainer(notation)
      const state = getSelectionState(container)
      // Moves the cursor away first, so that the state has to be restored and not merely left as
      // it was.
      moveCursorToEnd(container)
      setSelectionState(container, state)
      expect(describe(container)).toBe(notation)
    },
  )

  test('restores a cursor from a removed paragraph at the place where the paragraph was', () => {
    const container = textContainer('a¶b¶c¶d¶e¶f|')
    const last = paragraphs(container)[5]!
    const [state] = last.getSelectionState() as [never]
    // Takes out e and f. The saved state points to index 5, which no longer exists, so the cursor
    // lands in d, now the last paragraph.
    container.takeOut(4, 2)
    setPositionState(container, state)
    expect(describe(container)).toBe('a¶b¶c¶|d')
  })

  test('a path to a removed element leads to the text that is there now', () => {
    const container = textContainer('a¶bc')
    const to = (position: number) => {
      setContentPosition(container, [{ object: container, position, isRemoved: true }], 0)
      return describe(container)
    }
    // Position 1 leads to the start of bc, and 2, which is past the last element, to the end of
    // the text.
    expect([to(1), to(2), to(0)]).toEqual(['a¶|bc', 'a¶bc|', '|a¶bc'])
  })

  test('the start of a table is not the start of a paragraph', () => {
    const container = textContainer('<|a;b>¶')
    // The cursor is at the start of the container, but its first element is a table, so the
    // stricter question is answered with false.
    expect([isCursorAtStart(container), isCursorAtStart(container, { isParagraphOnly: true })]).toEqual([true, false])
    expect(getSelectionBounds(container)).toBeUndefined()
  })
})

suite('queries', () => {
  test('reads the selected text, but nothing from several paragraphs if only one is allowed', () => {
    const container = textContainer('a[b¶c]|d')
    expect([getSelectedText(container), getSelectedText(container, { isOneParagraph: true })]).toEqual([
      'b\r\nc',
      undefined,
    ])
    expect(collectSelectionInfo(container).isMixed).toBe(true)
  })

  test('replaces text before the cursor only if it is there', () => {
    const container = textContainer('say teh|')
    // The first call finds "teh" instead of "the" and must leave the text untouched, or the second
    // could not succeed.
    expect([replaceTextBeforeCursor(container, 'the', 'x'), replaceTextBeforeCursor(container, 'teh', 'the')]).toEqual([
      false,
      true,
    ])
    expect(describe(container)).toBe('say the|')
    // Empty text matches at any cursor, which turns the replacement into a plain insertion. With a
    // selection, as in the next check, nothing is replaced even if the text fits.
    expect([replaceTextBeforeCursor(container, '', '!'), describe(container)]).toEqual([true, 'say the!|'])
    expect(replaceTextBeforeCursor(textContainer('[teh]|'), 'teh', 'the')).toBe(false)
  })

  test('a paragraph that another user is editing refuses text, but allows a new paragraph after it', () => {
    const { container } = inDocument('a|¶b')
    const check = (kind: LockCheckKind): boolean => {
      // Each kind gets a new `LockCheck`, so that a refusal of one cannot carry over to the next.
      const asked = new LockCheck()
      checkLock(container, asked, kind)
      return asked.isRefused()
    }
    paragraphs(container)[0]!.lock.acquire(LockType.Other, 'x')
    expect([check(LockCheckKind.CheckAddText), check(LockCheckKind.CheckCurrentParagraph)]).toEqual([true, false])
  })

  test('searches go through the text in reading order, from one end to the other or to the cursor', () => {
    const container = textContainer('a¶<b;c>¶d¶|e¶f')
    const found = (isBackwards: boolean) => {
      const order: string[] = []
      findParagraph(container, paragraph => order.push(paragraph.id) < 0, { isBackwards })
      return order
    }
    expect(found(true)).toEqual(found(false).toReversed())
    const asked: unknown[] = []
    // The callback returns nothing, so no element counts as found and the search runs to its end.
    // It asks elements 0 to 3, and only the one with the cursor, e, with `fromCurrent` set; f at
    // index 4 is not reached.
    findNextItem(container, { forward: true, fromCurrent: true }, ({ index }, { fromCurrent }) => {
      asked.push([index, fromCurrent])
    })
    expect(asked).toEqual([
      [0, false],
      [1, false],
      [2, false],
      [3, true],
    ])
  })
})

suite('tables', () => {
  // Three columns and two rows make six cells, hence five semicolons. At the cursor the text is
  // split, except at its start, where no empty paragraph is left before the table. With a given
  // side the paragraph stays whole, and `after` also leaves the cursor in the text.
  test.each([
    ['a|b', 'cursor', 'a¶<|;;;;;>¶b'],
    ['|ab', 'cursor', '<|;;;;;>¶ab'],
    ['a|b', 'before', '<|;;;;;>¶ab'],
    ['a|b', 'after', 'a|b¶<;;;;;>¶'],
  ] as const)('adding a table to %j (place: %s) gives %j', (before, side, after) => {
    const container = textContainer(before, undefined, { frame: { x: 0, y: 0, xLimit: 100, yLimit: 100 } })
    const table = addInlineTable(container, 3, 2, side === 'cursor' ? undefined : side)
    expect(describe(container)).toBe(after)
    // The frame is 100 wide and is shared equally by the three columns.
    expect(table instanceof Table && table.grid.map(width => width.toFixed(2))).toEqual(['33.33', '33.33', '33.33'])
  })

  test('removing a table leaves the cursor in the text around it', () => {
    // Removing the table does not undo the split that adding it made: a and b stay separate
    // paragraphs, and in the second case an empty paragraph remains after a.
    for (const [before, after] of [
      ['a|b¶c', 'a¶|b¶c'],
      ['a|', '|a¶'],
    ] as const) {
      const container = textContainer(before)
      addInlineTable(container, 2, 2)
      expect(removeTable(container)).toBe(true)
      expect(describe(container)).toBe(after)
    }
    const container = textContainer('a|')
    moveCursorToStart(container)
    // With no table around the cursor there is nothing to remove, which the result reports as
    // false.
    expect(removeTable(container)).toBe(false)
  })
})
