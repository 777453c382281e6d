/*
 * Checks comparing and merging of documents by rules that must hold after random editing. Files go
 * through `open`, which starts a new editor from bytes, and results are compared as text, as
 * formatting or byte for byte. The first test compares saved states of one editing session, and
 * the other two merge copies that started from the same file. Tracking state and the platform
 * hooks are shared by the editors, so the order of opening a file, naming an author and editing
 * matters.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { installTestPhone } from '../../../../test/phone'
import { Random } from '../../../../test/random'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { loadEquations } from '../../common/binary/math/equation-forms'
import { readDocyFile } from '../../common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import { describe } from '../blocks/container.test-model'
import type { CBlockContainer } from '../blocks/block-container'
import { paragraphsOf } from '../blocks/container-selection'
import { compareDocuments, mergeDocuments } from '../comparison/compare-documents'
import { DocumentAction } from '../document/document-dfh'
import type { Document } from '../document/document'
import { pressKey } from '../document/document-keys'
import { moveCursorToPlace } from '../document/field-edits'
import { textsWithDrawings } from '../document/document-texts'
import { hasRevisions, reviewAllTexts } from '../document/revision-commands'
import { TestViewPort } from '../layout/view-port.test-model'
import { Table } from '../tables/table'
import { runsOf } from '../text/paragraph/paragraph-content'
import { ReviewType } from '../text/props/review-info'
import { trackChanges } from '../text/props/track-changes-state'
import { changes, moves, type Tap } from './random-user.test-model'
import { WordEditor } from './word-editor'

beforeAll(loadEquations, 60_000)
// `void` discards the spy. Vitest would take a function returned from this hook for a cleanup and
// call it after the test.
beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}))

function open(payload?: Uint8Array): WordEditor {
  resetEngine()
  installTestFonts('gg')
  // The clock stands still, so that two files written at different moments can be compared byte
  // for byte.
  platform.now = () => 1_700_000_000_123
  const editor = new WordEditor()
  // Frame callbacks run as microtasks, so work that waits for a frame goes on at the next `await`
  // without a screen.
  platform.requestFrame = callback => {
    queueMicrotask(() => callback(0))
    return 0
  }
  if (payload) readDocyFile(payload, editor.document)
  return editor
}

/** Returns the document's file with cleared core properties, so that it counts as the first revision. */
function fileOf(document: Document): Buffer {
  document.coreProps.props = document.coreProps.props.copy().clear().share()
  return Buffer.from(writeDocyFile(document))
}

/** What an empty content control shows. The control can remain if everything in it was removed. */
const emptyControl = '\u2002'.repeat(4)

/**
 * Returns the texts of a document without empty texts, paragraphs and content controls. An empty header equals a missing
 * one, and a removed section leaves an empty paragraph.
 */
const textOf = (document: Document) =>
  textsWithDrawings(document)
    .map(text =>
      describe(text, { withMarks: false }).replaceAll(emptyControl, '').replaceAll(/¶+/g, '¶').replaceAll(/^¶|¶$/g, ''),
    )
    .filter(text => text !== '')

/**
 * Returns the explicit formatting of all paragraphs, characters and tables, with the names of styles instead of their
 * ids.
 */
function looksOf(document: Document): readonly string[] {
  return [...looksOfParagraphs(document), ...looksOfTables(document)]
}

/**
 * Lists the properties of a table, its rows and its cells, and then descends into the containers
 * of the table for nested ones. A plain table of 2 by 2 cells gives 1 + 2 + 4 = 7 entries.
 */
function looksOfTables({ content }: CBlockContainer): readonly string[] {
  return content.flatMap(element => {
    if (!(element instanceof Table)) return []
    const parts = [element, ...element.rows, ...element.rows.flatMap(({ cells }) => cells)]
    return [...parts.map(({ pr }) => JSON.stringify(pr.toObject())), ...element.getContainers().flatMap(looksOfTables)]
  })
}

function looksOfParagraphs(document: Document): readonly string[] {
  const { styles } = document
  const nameOf = (id: string | undefined) => styles.get(id)?.props.Name ?? ''
  return paragraphsOf(document).flatMap(paragraph => {
    // `NumPr` is dropped, so a difference in it doesn't fail the test. A `PStyle` without a known
    // style counts as an empty name.
    const { PStyle, NumPr: _, ...props } = paragraph.pr.toObject()
    const look = `¶${nameOf(paragraph.pr.PStyle)}${JSON.stringify(props)}`
    return [
      look,
      ...[...runsOf(paragraph)].flatMap(run => {
        const { RStyle, ...runProps } = run.pr.toObject()
        // One entry per character makes the result independent of how the text is split into runs:
        // "ab" in one bold run equals "a" and "b" in two. Elements without a code point give no
        // entry.
        return run.elements.flatMap(({ codePoint }) =>
          codePoint === undefined
            ? []
            : `${String.fromCodePoint(codePoint)}${nameOf(run.pr.RStyle)}${JSON.stringify(runProps)}`,
        )
      }),
    ]
  })
}

/**
 * Carries out `count` random taps and returns the saved file. The editor keeps its state, so a
 * second call continues where the first one ended.
 */
async function write(editor: WordEditor, random: Random, count: number): Promise<Uint8Array> {
  const phone = installTestPhone()
  const { document } = editor
  const done: string[] = []
  for (let step = 0; step < count; step++) {
    const taps = Object.entries<Tap>(random.below(2) === 0 ? moves : changes)
    const [name, tap] = taps[random.below(taps.length)]!
    done.push(name)
    await tap(editor, random, phone)
  }
  editor.input.acceptComposed()
  reviewAllTexts(document, 'accept')
  return writeDocyFile(document)
}

test.each([0, 1, 2, 3, 4, 5, 6, 7])(
  'seed %i: accepting all differences gives the second document, rejecting them gives the first',
  async seed => {
    const random = new Random(seed)
    const editor = open()
    editor.document.viewPort = new TestViewPort()
    editor.zyl_enterText('Words of a paragraph that goes on in another line. \n'.repeat(random.below(10)))
    // The calls run one after the other in the same editor: the first file is the state after 40
    // steps, the second after 55.
    const payloads = [await write(editor, random, 40), await write(editor, random, 15)]
    // The document hasn't changed since it was saved.
    await compareDocuments(editor, payloads[1]!, undefined, true)
    expect(hasRevisions(editor.document)).toBe(false)
    // The third file is the first one, saved again by another device.
    payloads.push(writeDocyFile(open(payloads[0]).document))
    const texts = payloads.map(payload => textOf(open(payload).document))
    const looks = payloads.map(payload => looksOf(open(payload).document))
    // Each pair is compared twice, once per decision, which makes six comparisons for a seed. The
    // pair 0 and 2 has equal content and must not produce a revision.
    for (const [from, to] of [
      [0, 1],
      [1, 0],
      [0, 2],
    ] as const) {
      for (const decision of ['accept', 'reject'] as const) {
        const compared = open(payloads[from])
        const { document } = compared
        // Headers contain the right page numbers only after their pages were laid out.
        document.markAllChanged()
        document.runAction(DocumentAction.Revisions, () => {})
        // The snapshot is taken after the empty action, so that what the action updates isn't
        // mistaken for a trace of the comparison.
        const before = fileOf(document)
        await compareDocuments(compared, payloads[to]!, undefined, true)
        if (to === 2) expect(hasRevisions(document)).toBe(false)
        reviewAllTexts(document, decision)
        const expected = decision === 'accept' ? to : from
        expect(textOf(document), `${from} ${to} ${decision}`).toEqual(texts[expected])
        // A section that the other document lacks remains, with the paragraph that ends it.
        if (document.sections.count === 1) expect(looksOf(document)).toEqual(looks[expected])
        // Undoing down to the bottom of the history must give the bytes of the snapshot, so the
        // comparison and the review may not change anything outside the history.
        while (compared.history.canUndo()) compared.zyl_undo()
        expect(fileOf(document).equals(before)).toBe(true)
      }
    }
  },
)

const writing = ['type', 'text', 'enter', 'remove', 'removeSelected'] as const

test.each([0, 1, 2, 3, 4, 5, 6, 7])(
  'seed %i: rejecting all changes of two merged copies restores the original text',
  async seed => {
    const random = new Random(seed)
    const editor = open()
    editor.document.viewPort = new TestViewPort()
    editor.zyl_enterText('Words of a paragraph that goes on in another line. \nAnd more.\n'.repeat(3))
    const start = writeDocyFile(editor.document)
    const text = textOf(editor.document)
    const copies: Uint8Array[] = []
    const done: string[] = []
    for (const userName of ['Ann', 'Bob']) {
      const copy = open(start)
      copy.document.viewPort = new TestViewPort()
      const phone = installTestPhone()
      // Tracking is switched on for the copy that was just opened, so that the edits of Ann and
      // Bob are recorded under their own names.
      Object.assign(trackChanges, { isOn: true, userId: userName, userName })
      for (let step = 0; step < 12; step++) {
        // The cursor moves before each change; otherwise the twelve edits would pile up in one
        // place.
        moves.arrows(copy, random)
        const name = random.pick(...writing)
        done.push(name)
        await (changes[name] as Tap)(copy, random, phone)
      }
      copy.input.acceptComposed()
      copies.push(writeDocyFile(copy.document))
    }
    const merged = open(copies[0])
    await mergeDocuments(merged, copies[1]!)
    reviewAllTexts(merged.document, 'reject')
    expect(textOf(merged.document), done.join()).toEqual(text)
  },
)

/** Character between the parts of a text that belong to different authors. No author changes it. */
const border = '|'

/** Returns the places of all letters and paragraph ends that are not marked as removed. */
const placesIn = ({ document }: WordEditor) =>
  document.paragraphs.flatMap(paragraph =>
    [...runsOf(paragraph)].flatMap(run =>
      run.reviewType === ReviewType.Removed
        ? []
        : run.elements.map(({ codePoint }, position) => ({
            run,
            position,
            letter: String.fromCodePoint(codePoint ?? 0xb6),
          })),
    ),
  )

/** Removes, replaces or splits some text in one part of the document. */
function editPart(editor: WordEditor, random: Random, part: number): void {
  const { document } = editor
  const letters = placesIn(editor)
  // The text starts with a border, so part 0 lies between borders 0 and 1. In "|one|a|" the
  // borders are at 0, 4 and 6, and part 1 runs from 5 to 6.
  const borders = letters.flatMap(({ letter }, index) => (letter === border ? index : []))
  const [from, to] = [borders[part]! + 1, borders[part + 1]!]
  const start = from + random.below(to - from + 1)
  // At most eight letters are taken, and the end is capped at the closing border. The selection
  // stops before that letter, which keeps the border out of it.
  const end = Math.min(start + random.below(9), to)
  // An empty range has nothing to remove, and a range that starts at a paragraph end isn't
  // replaced. Both cases split the text with Enter instead.
  if (start === end || letters[start]!.letter === '¶') {
    moveCursorToPlace(document, letters[start]!)
    pressKey(document, { key: 'Enter', ctrlKey: false, metaKey: false, shiftKey: false })
    return
  }
  document.selectRange(letters[start]!, letters[end]!)
  if (random.below(2) === 0) pressKey(document, { key: 'Delete', ctrlKey: false, metaKey: false, shiftKey: false })
  else editor.zyl_enterText(random.pick('x', 'new words', ' ', 'one two'))
}

test.each(Array.from({ length: 24 }, (_, seed) => seed))(
  'seed %i: merged copies contain exactly what each author has written in their parts',
  async seed => {
    const random = new Random(seed)
    const count = 2 + random.below(5)
    const parts = Array.from(
      { length: count },
      () => `${random.pick('one two three four', 'a', 'tree walks on')}${border}`,
    )
    const editor = open()
    editor.zyl_enterText(border + parts.map(part => part + random.pick('', '', '\n')).join(''))
    const start = writeDocyFile(editor.document)
    const original = describe(editor.document, { withMarks: false })
    // Every third seed has one author. The original file then takes the place of the second copy.
    const authors = seed % 3 === 0 ? ['Ann'] : ['Ann', 'Bob']
    const copies = authors.map((userName, author) => {
      const copy = open(start)
      Object.assign(trackChanges, { isOn: true, userId: userName, userName })
      for (let edits = 1 + random.below(4); edits > 0; edits--) {
        // With two authors, Ann gets the even parts and Bob the odd ones. There are at least two
        // parts, so neither list is empty.
        const partsOfAuthor = Array.from(parts.keys()).filter(part => part % authors.length === author)
        editPart(copy, random, random.pick(...partsOfAuthor))
      }
      return writeDocyFile(copy.document)
    })
    const reviewed = (payload: Uint8Array, decision: 'accept' | 'reject'): string => {
      const { document } = open(payload)
      reviewAllTexts(document, decision)
      return describe(document, { withMarks: false })
    }
    const written = copies.map(copy => reviewed(copy, 'accept').split(border))
    // Piece 0 is the text before the first border, so piece `i` belongs to part `i - 1`. With two
    // authors, pieces 1 and 3 come from Ann's copy and piece 2 from Bob's.
    const expected = written[0]!.map((_, i) => written[i === 0 ? 0 : (i - 1) % authors.length]![i]).join(border)
    const [ann, bob = start] = copies
    // Either copy can be the base, and the outcome must be the same.
    for (const [base, second] of [
      [ann!, bob],
      [bob, ann!],
    ] as const) {
      const merged = open(base)
      await mergeDocuments(merged, second)
      const payload = writeDocyFile(merged.document)
      expect(reviewed(payload, 'accept')).toBe(expected)
      expect(reviewed(payload, 'reject')).toBe(original)
      const again = open(payload)
      const before = fileOf(again.document)
      // The merged document already contains both copies, so merging them again must not alter a
      // byte.
      for (const copy of [base, second]) await mergeDocuments(again, copy)
      expect(fileOf(again.document).equals(before)).toBe(true)
    }
  },
)
