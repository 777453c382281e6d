import { beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { installTestPhone } from '../../../../test/phone'
import { Random } from '../../../../test/random'
import { loadChanges } from '../../common/base/co-editing/load-changes'
import { changeBytes } from '../../common/base/history/sent-changes'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { readDocyFile } from '../../common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import { describe } from '../blocks/container.test-model'
import type { Document } from '../document/document'
import { updateNotes } from '../document/document-notes'
import { textsOf } from '../document/document-texts'
import { finishLayout } from '../layout/layout-slices'
import { TestViewPort } from '../layout/view-port.test-model'
import { changes, moves, type Tap } from './random-user.test-model'
import { WordEditor } from './word-editor'

beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}))

function open(): WordEditor {
  resetEngine()
  installTestFonts('gg')
  platform.now = () => 1_700_000_000_123
  return new WordEditor()
}

/** Returns the document's file with cleared core properties, so that it counts as the first revision. */
function fileOf(document: Document): Uint8Array {
  document.coreProps.props = document.coreProps.props.copy().clear().share()
  return writeDocyFile(document)
}

const textOf = (document: Document) => textsOf(document).map(text => describe(text, { withMarks: false }))

/** Returns for each paragraph its first page, its number of pages and lines, and its list numbers. */
function pagesOf(document: Document): readonly unknown[] {
  updateNotes(document)
  finishLayout(document)
  return document.paragraphs.map(paragraph => {
    const { parts, lines, placement } = paragraph
    return [placement.page, parts.length, lines.length, document.getNumbers(paragraph)]
  })
}

/** Returns the places of all paragraphs on each of their pages, in mm. */
const placesOf = ({ paragraphs }: Document): readonly number[] =>
  paragraphs.flatMap(({ parts }) => parts.flatMap(({ x, y }) => [x, y]))

// The last two seeds found files whose page numbers depended on the page that was laid out last.
test.each([0, 1, 2, 3, 4, 5, 6, 7, 30, 56])(
  'seed %i: random commands can be undone, redone, sent and saved',
  async seed => {
    const random = new Random(seed)
    const phone = installTestPhone()
    const editor = open()
    const { document, history } = editor
    // Collects the frames in which the rest of the layout runs, so that they can run some time later.
    const frames: (() => void)[] = []
    platform.requestFrame = callback => frames.push(() => callback(0))
    document.viewPort = new TestViewPort()

    // Pages are so small that most documents have several.
    editor.zyl_setPageSetup({ width: 101.6, height: 101.6 })
    editor.zyl_enterText('Words of a paragraph that goes on in another line. \n'.repeat(random.below(40)))

    const saved = () => Buffer.from(fileOf(document)).toString('latin1')
    const states = new Map([[history.currentState, saved()]])
    const done: string[] = []
    const check = (): void => {
      const known = states.get(history.currentState)
      expect(known === undefined || known === saved(), done.join()).toBe(true)
    }
    const undo = (last = -1): void => {
      while (history.index > last && history.canUndo()) {
        editor.zyl_undo()
        check()
      }
    }
    const redo = (): void => {
      while (history.canRedo()) {
        editor.zyl_redo()
        check()
      }
    }

    // With fewer kinds of changes, the same ones are combined more often.
    const kinds = Object.entries<Tap>(changes).filter(() => random.below(3) === 0)
    for (let step = 0; step < 50; step++) {
      const from = random.below(2) === 0 ? Object.entries<Tap>(moves) : kinds
      const [name, tap] = from[random.below(from.length)]!
      const { index } = history
      done.push(name)
      await tap(editor, random, phone)
      // A tap is at most one undo step. The commands in this list consist of several taps, and composed text becomes a
      // step when the next one begins.
      if (!['arrows', 'type', 'held', 'compose'].includes(name))
        expect(history.index - index, done.join()).toBeLessThanOrEqual(1)
      if (random.below(3) === 0) frames.shift()?.()
      if (random.below(9) === 0) undo(history.index - random.below(4))
      editor.input.acceptComposed()
      if (states.has(history.currentState)) check()
      else states.set(history.currentState, saved())
    }
    redo()
    undo(history.index >> 1)
    redo()
    undo()
    redo()

    const sent = changeBytes(history)
    const [written, pages] = [textOf(document), pagesOf(document)]
    const reopened = editor.createDocument()
    readDocyFile(fileOf(document), reopened)
    expect([textOf(reopened), pagesOf(reopened)]).toEqual([written, pages])
    const positions = placesOf(document)
    const moved = placesOf(reopened).filter((position, i) => Math.abs(position - positions[i]!) > 0.2)
    expect(moved, done.join()).toEqual([])
    const again = editor.createDocument()
    readDocyFile(fileOf(reopened), again)
    expect(Buffer.from(fileOf(again)).equals(fileOf(reopened))).toBe(true)

    const other = open()
    expect(loadChanges(other.history, sent).skipped).toBe(0)
    expect(textOf(other.document)).toEqual(written)
  },
)
