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
import { textsWithDrawings } from '../document/document-texts'
import { hasRevisions, reviewAllTexts } from '../document/revision-commands'
import { TestViewPort } from '../layout/view-port.test-model'
import { Table } from '../tables/table'
import { runsOf } from '../text/paragraph/paragraph-content'
import { trackChanges } from '../text/props/track-changes-state'
import { changes, moves, type Tap } from './random-user.test-model'
import { WordEditor } from './word-editor'

beforeAll(loadEquations, 60_000)
beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}))

function open(payload?: Uint8Array): WordEditor {
  resetEngine()
  installTestFonts('gg')
  platform.now = () => 1_700_000_000_123
  const editor = new WordEditor()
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

/**
 * Returns the texts of a document without empty texts and paragraphs. An empty header equals a missing one, and a
 * removed section leaves an empty paragraph.
 */
const textOf = (document: Document) =>
  textsWithDrawings(document)
    .map(text => describe(text, { withMarks: false }).replaceAll(/¶+/g, '¶').replaceAll(/^¶|¶$/g, ''))
    .filter(text => text !== '')

/**
 * Returns the explicit formatting of all paragraphs, characters and tables, with the names of styles instead of their
 * ids.
 */
function looksOf(document: Document): readonly string[] {
  return [...looksOfParagraphs(document), ...looksOfTables(document)]
}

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
    const { PStyle, NumPr: _, ...props } = paragraph.pr.toObject()
    const look = `¶${nameOf(paragraph.pr.PStyle)}${JSON.stringify(props)}`
    return [
      look,
      ...[...runsOf(paragraph)].flatMap(run => {
        const { RStyle, ...own } = run.pr.toObject()
        return run.elements.flatMap(({ codePoint }) =>
          codePoint === undefined
            ? []
            : `${String.fromCodePoint(codePoint)}${nameOf(run.pr.RStyle)}${JSON.stringify(own)}`,
        )
      }),
    ]
  })
}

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
  editor.input.takeComposed()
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
    const payloads = [await write(editor, random, 40), await write(editor, random, 15)]
    // The document hasn't changed since it was saved.
    await compareDocuments(editor, payloads[1]!, undefined, true)
    expect(hasRevisions(editor.document)).toBe(false)
    // The third file is the first one, saved again by another device.
    payloads.push(writeDocyFile(open(payloads[0]).document))
    const texts = payloads.map(payload => textOf(open(payload).document))
    const looks = payloads.map(payload => looksOf(open(payload).document))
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
        const before = fileOf(document)
        await compareDocuments(compared, payloads[to]!, undefined, true)
        if (to === 2) expect(hasRevisions(document)).toBe(false)
        reviewAllTexts(document, decision)
        const expected = decision === 'accept' ? to : from
        expect(textOf(document), `${from} ${to} ${decision}`).toEqual(texts[expected])
        // A section that the other document lacks remains, with the paragraph that ends it.
        if (document.sections.count === 1) expect(looksOf(document)).toEqual(looks[expected])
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
      Object.assign(trackChanges, { isOn: true, userId: userName, userName })
      for (let step = 0; step < 12; step++) {
        moves.arrows(copy, random)
        const name = random.pick(...writing)
        done.push(name)
        await (changes[name] as Tap)(copy, random, phone)
      }
      copy.input.takeComposed()
      copies.push(writeDocyFile(copy.document))
    }
    const merged = open(copies[0])
    await mergeDocuments(merged, copies[1]!)
    reviewAllTexts(merged.document, 'reject')
    expect(textOf(merged.document), done.join()).toEqual(text)
  },
)
