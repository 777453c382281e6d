import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { readDocyFile } from '../../common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import { silentRenderer } from '../../common/graphics/renderer.test-model'
import type { CBlockContainer } from '../blocks/block-container'
import { copySelected } from '../blocks/container-copy'
import { insertFragment } from '../blocks/fragment-insertion'
import { selectBodyRange } from '../document/document-selection'
import { CParagraphNearPos } from '../text/cursor/content-pos'
import { CNoteElement } from '../text/run/note-references'
import { CPageCountItem } from '../text/run/simple-elements'
import { runsOf } from '../text/paragraph/paragraph-content'
import { addToParagraph, typeTextIn } from '../blocks/container-typing'
import { describe } from '../blocks/container.test-model'
import { paragraphsOf } from '../blocks/container-selection'
import { enterHeaderFooter, leaveToBody, type HeaderFooterKind } from '../document/commands/header-footer-commands'
import { pressKey } from '../document/document-keys'
import { currentText, makeTextCurrent } from '../document/position-types'
import { allDrawings } from '../drawings/drawing-holders'
import { finishLayout } from '../layout/layout-slices'
import { drawDocumentPage } from '../layout/page-drawing'
import { TestViewPort } from '../layout/view-port.test-model'
import {
  CPageMargins,
  CPageNumbering,
  CPageSize,
  CSectionSettings,
  NumberRestart,
  PageOrientation,
  type SectionType,
} from '../sections/section-settings'
import { layOutPart } from '../sections/notes/footnote-placement'
import { rowFields } from '../tables/row-cell-changes'
import { Table } from '../tables/table'
import { tableFields, tableInline, tablePositionV } from '../tables/table-changes'
import { DocPosType } from '../text/block-element'
import { BreakKind } from '../text/item-contract'
import { CDrawingPositionV, DrawingAlignV, DrawingRelationV } from '../text/floating/drawing-position'
import { NumberingFormat } from '../text/numbering/numbering-format'
import { setFramePr } from '../text/paragraph/paragraph-setters'
import { getText } from '../text/paragraph/paragraph-text'
import { CFramePr, FrameXAlign } from '../text/props/frame-props'
import { Jc } from '../text/props/paragraph-props'
import { millimetres } from '../text/props/shading-border-measure'
import { TableLayout } from '../text/props/table-props'
import { checkNotes } from './placed-notes.test-model'
import './registrations'
import { WordEditor } from './word-editor'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  platform.now = () => 1_700_000_000_000
})

/** Returns an editor with small pages, each of which holds twelve lines. */
function editorWith(lines: number): WordEditor {
  const editor = new WordEditor()
  const { document } = editor
  const pgMar = new CPageMargins({ left: 5, right: 5, top: 5, bottom: 5, header: 0, footer: 0 })
  document.lastSection.settings = new CSectionSettings({ pgSz: new CPageSize({ w: 80, h: 60 }), pgMar }).share()
  runWithoutHistory(() => typeTextIn(document, Array.from({ length: lines }, (_, i) => `line ${i}`).join('\n')))
  finishLayout(document)
  return editor
}

function moveTo({ document }: WordEditor, element: number): void {
  document.removeSelection()
  document.cursor.index = element
  document.content[element]!.moveCursorToStart()
}

function write(editor: WordEditor, page: number, kind: HeaderFooterKind, text: string): void {
  enterHeaderFooter(editor.document, page, kind)
  editor.zyl_enterText(text)
  leaveToBody(editor.document)
}

const shown = ({ document }: WordEditor, kind: HeaderFooterKind = 'header') => {
  finishLayout(document)
  return document.pages.map((_, page) => {
    const part = document.headersFooters.pages.get(page)?.[kind]
    return part
      ? paragraphsOf(part.content)
          .map(paragraph => getText(paragraph).trim())
          .join('/')
      : '-'
  })
}

const pageNumbers = ({ document }: WordEditor) => {
  finishLayout(document)
  return document.pages.map((_, page) => document.getPageNumber(page))
}

test.each<[string, readonly (readonly [type: SectionType, start: number])[], string]>([
  [
    'page numbers continue in the next section',
    [
      ['nextPage', -1],
      ['nextPage', -1],
      ['nextPage', -1],
    ],
    '1 2 3 4 5 6',
  ],
  [
    'a section can begin with its own page number',
    [
      ['nextPage', 0],
      ['nextPage', 10],
      ['nextPage', -1],
    ],
    '0 1 10 11 12 13',
  ],
  [
    'a section that begins on an odd or even page can skip a number',
    [
      ['oddPage', 2],
      ['oddPage', -1],
      ['evenPage', -1],
    ],
    '3 4 5 6 8 9',
  ],
  [
    'a section that begins in the middle of a page has no page number of its own',
    [
      ['nextPage', -1],
      ['continuous', 10],
      ['nextPage', -1],
    ],
    '1 2 3 4 5 6',
  ],
])('%s', (_name, sections, numbers) => {
  const editor = editorWith(60)
  const { document } = editor
  for (const [i, [type]] of sections.slice(1).entries()) {
    moveTo(editor, (i + 1) * 20)
    editor.zyl_addSectionBreak(type)
  }
  sections.forEach(([type, start], i) => {
    const { section } = document.sections.entries[i]!
    const settings = section.settings.copy()
    settings.type = type
    settings.pgNumType = new CPageNumbering({ start })
    section.settings = settings.share()
    document.onSectionChanged(section)
  })
  expect(pageNumbers(editor).join(' ')).toBe(numbers)
})

test('page numbers are written in the format of their section', () => {
  const editor = editorWith(30)
  const { lastSection } = editor.document
  const settings = lastSection.settings.copy()
  settings.pgNumType = new CPageNumbering({ format: NumberingFormat.lowerRoman })
  lastSection.settings = settings.share()
  expect(pageNumbers(editor)).toEqual(['i', 'ii', 'iii'])
})

test('sections show the headers of the section before them until they have their own', () => {
  const editor = editorWith(59)
  write(editor, 0, 'header', 'all')
  moveTo(editor, 23)
  editor.zyl_addSectionBreak('nextPage')
  expect(shown(editor)).toEqual(['all', 'all', 'all', 'all', 'all'])

  enterHeaderFooter(editor.document, 2, 'header')
  expect(editor.zyl_getSectionSettings().header).toMatchObject({ kind: 'header', isLinkedToPrevious: true })
  editor.HeadersAndFooters_LinkToPrevious(false)
  editor.zyl_enterText('not ')
  expect(shown(editor)).toEqual(['all', 'all', 'not all', 'not all', 'not all'])
  editor.HeadersAndFooters_DifferentFirstPage(true)
  editor.zyl_enterText('first')
  expect(shown(editor)).toEqual(['all', 'all', 'first', 'not all', 'not all'])
  editor.HeadersAndFooters_DifferentOddandEvenPage(true)
  expect(shown(editor)).toEqual(['all', '', 'first', '', 'not all'])
  editor.HeadersAndFooters_DifferentOddandEvenPage(false)
  expect(currentText(editor.document)).toBe(
    editor.document.sections.entries[0]!.section.headerReference.default?.content,
  )

  enterHeaderFooter(editor.document, 3, 'header')
  editor.HeadersAndFooters_LinkToPrevious(true)
  editor.HeadersAndFooters_LinkToPrevious(true)
  expect(shown(editor)).toEqual(['all', 'all', 'first', 'all', 'all'])
  editor.HeadersAndFooters_DifferentFirstPage(false)
  expect(shown(editor)).toEqual(['all', 'all', 'all', 'all', 'all'])
})

test('headers and footers that do not exist yet can be filled one after the other with taps', () => {
  const editor = editorWith(15)
  const { document, pointer } = editor
  const settings = document.lastSection.settings.copy()
  settings.titlePg = true
  document.lastSection.settings = settings.share()
  document.onSectionChanged(document.lastSection)
  finishLayout(document)
  const tap = (page: number, y: number, press = {}) => {
    pointer.down({ x: 10, y, page }, press)
    pointer.up()
  }
  const [top, bottom] = [2, 58]
  tap(0, top, { presses: 2 })
  editor.zyl_enterText('Class 7b')
  // The selected text must not be mistaken for the empty header at the same place on the next page.
  editor.zyl_selectAll()
  tap(1, top)
  editor.zyl_enterText('Page 2')
  const before = shown(editor, 'footer')
  tap(0, bottom, { extend: true })
  expect(shown(editor, 'footer')).toEqual(before)
  for (const presses of [1, 2]) tap(0, bottom, { presses })
  editor.zyl_enterText('Name')
  tap(1, bottom, { presses: 2 })
  editor.zyl_enterText('End')
  const texts = () => [shown(editor), shown(editor, 'footer')]
  const filled = [
    ['Class 7b', 'Page 2'],
    ['Name', 'End'],
  ]
  expect(texts()).toEqual(filled)
  while (editor.history.canUndo()) editor.zyl_undo()
  expect(texts().flat()).toEqual(['-', '-', '-', '-'])
  while (editor.history.canRedo()) editor.zyl_redo()
  expect(texts()).toEqual(filled)
})

test('a bookmark in a header is still found after a section break was added', () => {
  const editor = editorWith(10)
  enterHeaderFooter(editor.document, 0, 'header')
  editor.zyl_addBookmark('Top')
  leaveToBody(editor.document)
  moveTo(editor, 5)
  editor.zyl_addSectionBreak('nextPage')
  expect(editor.zyl_getBookmarks()).toEqual(['Top'])
})

test("page numbers don't change when a section restarts at the first number that it already has", () => {
  const editor = editorWith(59)
  moveTo(editor, 23)
  editor.zyl_addSectionBreak('nextPage')
  const before = pageNumbers(editor)
  enterHeaderFooter(editor.document, 3, 'footer')
  const { pageNumber, firstPageNumber } = editor.zyl_getSectionSettings().header ?? {}
  expect([pageNumber, firstPageNumber]).toEqual([4, 3])
  editor.zyl_SetSectionStartPage(firstPageNumber!)
  expect(pageNumbers(editor)).toEqual(before)
})

test('the number of the first page is known before the layout, so that a file which is saved early contains it', () => {
  const editor = editorWith(1)
  editor.zyl_SetSectionStartPage(5)
  const opened = editor.createDocument()
  readDocyFile(writeDocyFile(editor.document), opened)
  expect([opened.pages.length, opened.getPageNumber(0)]).toEqual([0, '5'])
})

test('a header can be linked to the previous section even if that has no header', () => {
  const editor = editorWith(23)
  moveTo(editor, 5)
  editor.zyl_addSectionBreak('nextPage')
  enterHeaderFooter(editor.document, 1, 'header')
  editor.zyl_enterText('own')
  editor.HeadersAndFooters_LinkToPrevious(true)
  expect(editor.zyl_getSectionSettings().header).toMatchObject({ kind: 'header', isLinkedToPrevious: true })
  expect(shown(editor).join('')).toBe('')
})

test('the line between columns is kept when their number changes', () => {
  const editor = editorWith(1)
  const hasLine = () => editor.zyl_getSectionSettings().columns.sep
  editor.zyl_setColumns({ num: 2, space: 5, sep: true })
  editor.zyl_setColumns({ num: 3, space: 5 })
  expect(hasLine()).toBe(true)
  editor.zyl_setColumns({ num: 3, space: 5, sep: false })
  expect(hasLine()).toBe(false)
})

test('a header stays open when a section that begins in the middle of a page gets a different first page', () => {
  const editor = editorWith(30)
  moveTo(editor, 5)
  editor.zyl_addSectionBreak('continuous')
  write(editor, 1, 'header', 'all')
  enterHeaderFooter(editor.document, 1, 'header')
  for (const isOn of [true, false]) {
    editor.HeadersAndFooters_DifferentFirstPage(isOn)
    expect(editor.zyl_getSectionSettings().header).toMatchObject({ hasDifferentFirstPage: isOn })
    expect(describe(currentText(editor.document))).toBe('|all')
  }
})

test('deleting a section break leaves its footer to the text after it, and every step can be undone and redone', () => {
  const editor = editorWith(30)
  const saved = () => Buffer.from(writeDocyFile(editor.document)).toString()
  const states = [saved()]
  const step = (command: () => void) => {
    command()
    states.push(saved())
  }
  enterHeaderFooter(editor.document, 0, 'footer')
  states.push(saved())
  step(() => editor.zyl_enterText('foot'))
  leaveToBody(editor.document)
  moveTo(editor, 14)
  step(() => editor.zyl_addSectionBreak('nextPage'))
  expect(shown(editor, 'footer')).toEqual(['foot', 'foot', 'foot', 'foot'])
  step(() => pressKey(editor.document, { key: 'Backspace', ctrlKey: false, metaKey: false, shiftKey: false }))
  expect(editor.document.sections.count).toBe(1)
  expect(shown(editor, 'footer')).toEqual(['foot', 'foot', 'foot'])
  for (const state of states.slice(0, -1).toReversed()) {
    editor.zyl_undo()
    expect(saved() === state).toBe(true)
  }
  expect(editor.history.canUndo()).toBe(false)
  for (const state of states.slice(1)) {
    editor.zyl_redo()
    expect(saved() === state).toBe(true)
  }
})

test('a high header moves the text down, but leaves it a tenth of the page height', () => {
  const editor = editorWith(30)
  const tops = () => editor.document.columns.map(({ y }) => Math.round(y))
  expect(tops()).toEqual([5, 5, 5])
  enterHeaderFooter(editor.document, 1, 'header')
  editor.zyl_enterText('a\nb\nc')
  expect(tops()[0]).toBeGreaterThan(10)
  expect(new Set(tops()).size).toBe(1)
  editor.zyl_enterText('\n'.repeat(30))
  expect(editor.document.getContentFrame(0)).toMatchObject({ y: 49, yLimit: 55 })
  for (let i = 0; i < 3; i++) editor.zyl_undo()
  expect([tops(), shown(editor)]).toEqual([
    [5, 5, 5],
    ['-', '-', '-'],
  ])
  expect(editor.document.cursor.type).toBe(DocPosType.Content)
})

test.each<[string, fill: (editor: WordEditor) => void, text: string, aligned: number]>([
  ['replaces an empty paragraph', () => {}, '{7}¶', 0],
  ['is added below other text', editor => editor.zyl_enterText('Garden\nClub'), 'Garden¶Club¶{7}', 2],
  [
    'that is there already is only aligned',
    editor => {
      editor.zyl_enterText('Garden\nPage ')
      editor.zyl_addPageNumberAtCursor()
    },
    'Garden¶Page {field}',
    1,
  ],
])('a page number in the footer %s', (_name, fill, text, aligned) => {
  const editor = editorWith(30)
  const { document } = editor
  enterHeaderFooter(document, 0, 'footer')
  fill(editor)
  leaveToBody(document)
  const footer = () => {
    const { content } = document.headersFooters.pages.get(0)!.footer!
    const shownText = describe(content, { withMarks: false }).replace(/\{13\}.*\{13\}/, '{field}')
    return [shownText, paragraphsOf(content).findIndex(({ pr }) => pr.Jc === Jc.Center)]
  }
  const before = footer()
  editor.zyl_addPageNumber('footer', Jc.Center)
  expect(footer()).toEqual([text, aligned])
  editor.zyl_undo()
  expect(footer()).toEqual(before)
})

test('the frame of a page number is aligned with it', () => {
  const editor = editorWith(1)
  const { document } = editor
  editor.zyl_addPageNumber('footer', Jc.Right)
  const [number] = paragraphsOf(document.headersFooters.pages.get(0)!.footer!.content)
  document.runAction(0, () => setFramePr(number!, new CFramePr({ XAlign: FrameXAlign.Right }).share()))
  editor.zyl_addPageNumber('footer', Jc.Center)
  expect([number!.pr.Jc, number!.pr.FramePr?.XAlign]).toEqual([Jc.Center, FrameXAlign.Center])
})

test('a page number is added to the page with the cursor, not to the page on which its paragraph begins', () => {
  const editor = editorWith(1)
  const { document } = editor
  editor.zyl_enterText(' word'.repeat(200))
  enterHeaderFooter(document, 0, 'header')
  editor.HeadersAndFooters_DifferentFirstPage(true)
  leaveToBody(document)
  expect(document.content).toHaveLength(1)
  editor.zyl_addPageNumber('footer', Jc.Center)
  expect(shown(editor, 'footer').map(text => text !== '')).toEqual([false, true, true])
})

test('a floating table in the footer keeps its distance to the bottom when the page is turned', () => {
  const editor = editorWith(1)
  const { document } = editor
  enterHeaderFooter(document, 0, 'footer')
  editor.zyl_addTable(1, 1)
  const table = document.headersFooters.currentPart!.content.content.find(element => element instanceof Table)!
  document.runAction(0, () => {
    tableInline.set(table, false)
    const bottom = new CDrawingPositionV({
      RelativeFrom: DrawingRelationV.page,
      Align: true,
      Value: DrawingAlignV.bottom,
    })
    tablePositionV.set(table, bottom.share())
  })
  const distance = () => Math.round(document.getPageFrame(0).yLimit - table.getPartBounds(0).bottom)
  const before = distance()
  editor.zyl_setPageSetup({ orientation: PageOrientation.Portrait })
  expect([distance(), document.getPageFrame(0).yLimit]).toEqual([before, 80])
  editor.zyl_undo()
  expect([distance(), document.getPageFrame(0).yLimit]).toEqual([before, 60])
})

test("page setup keeps values that aren't given and swaps width and height if only the orientation changes", () => {
  const editor = editorWith(1)
  const size = () => {
    const { width, height } = editor.zyl_getSectionSettings()
    return [width, height].map(Math.round)
  }
  editor.zyl_setPageSetup({ width: 100 })
  expect(size()).toEqual([100, 60])
  editor.zyl_setPageSetup({ orientation: 0 })
  expect(size()).toEqual([60, 100])
  editor.zyl_setPageSetup({ left: 7 })
  const { left } = editor.zyl_getSectionSettings().margins
  // Files store lengths in twentieths of a point.
  expect((left! * 1440) / 25.4).toBeCloseTo(397, 6)
  editor.zyl_setPageSetup({ orientation: 0, left: left! + 0.0005 })
  expect([size(), editor.zyl_getSectionSettings().margins.left]).toEqual([[60, 100], left])
  editor.zyl_setNoteSettings('endnotes', { pos: 'sectEnd', numStart: 3 }, false)
  expect(editor.zyl_getSectionSettings().endnotes).toMatchObject({ pos: 'sectEnd', numStart: 3 })
  editor.zyl_setLineNumbers('document', {})
  expect(editor.zyl_getSectionSettings().lineNumbers?.countBy).toBe(1)
  editor.zyl_setLineNumbers('selection')
  expect(editor.zyl_getSectionSettings().lineNumbers).toBeUndefined()
  expect(describe(editor.document)).toBe('line 0|')
})

test('page setup turns the section of the current note or the selected drawing', () => {
  const editor = editorWith(30)
  const { document } = editor
  moveTo(editor, 14)
  editor.zyl_addSectionBreak('nextPage')
  const turned = () => document.sections.entries.map(({ section: { pageSize } }) => pageSize.width < pageSize.height)
  const turn = () => {
    editor.zyl_setPageSetup({ orientation: PageOrientation.Portrait })
    const result = turned()
    editor.zyl_undo()
    return result
  }
  const enterBody = () => {
    document.cursor.type = DocPosType.Content
    moveTo(editor, 0)
  }
  moveTo(editor, 20)
  editor.zyl_addFootnote()
  const [note] = document.footnotes.notes
  enterBody()
  makeTextCurrent(document, note!)
  expect(turn()).toEqual([false, true])
  enterBody()
  expect(turn()).toEqual([true, false])
  moveTo(editor, 20)
  editor.AddShapeOnCurrentPage('rect')
  document.cursor.index = 0
  expect(turn()).toEqual([false, true])
})

test('notes are numbered in text order and restart where the settings say so', () => {
  const editor = editorWith(30)
  const { document } = editor
  const numbers = () => {
    finishLayout(document)
    return document.noteList.footnotes.referred.map(({ reference }) => document.getNoteNumber(reference)).join(' ')
  }
  for (const line of [25, 1, 3, 14]) {
    moveTo(editor, line)
    editor.zyl_addFootnote(line === 3 ? '*' : undefined)
    document.cursor.type = DocPosType.Content
  }
  expect(numbers()).toBe('1 * 2 3')
  const marked = document.noteList.footnotes.referred[1]!.reference.run!
  expect(marked.elements.map(({ codePoint }) => codePoint)).toEqual([undefined, '*'.codePointAt(0)])
  editor.zyl_setNoteSettings('footnotes', { numRestart: 2 }, true)
  expect(numbers()).toBe('1 * 1 1')
  editor.zyl_setNoteSettings('footnotes', { numRestart: 0, numStart: 4, numFmt: NumberingFormat.lowerRoman }, true)
  expect(numbers()).toBe('iv * v vi')
  // Inside a note, the command inserts the number of that note again.
  makeTextCurrent(document, document.footnotes.notes[3]!)
  editor.zyl_addFootnote()
  const [first] = paragraphsOf(document.footnotes.notes[3]!)
  finishLayout(document)
  const signs = [...runsOf(first!)].flatMap(({ elements }) =>
    elements.filter(element => element instanceof CNoteElement),
  )
  expect(signs.map(sign => sign.getShownText())).toEqual(['vi', 'vi'])
  editor.zyl_undo()
  document.cursor.type = DocPosType.Content
  // Deleting the line with a reference deletes its note too.
  const [note] = document.footnotes.notes
  moveTo(editor, 1)
  pressKey(document, { key: 'Delete', ctrlKey: false, metaKey: false, shiftKey: false })
  expect(numbers()).toBe('* iv v')
  editor.zyl_undo()
  expect(document.footnotes.notes[0]).toBe(note)
})

test("copied text gets its own notes, or none where notes aren't possible", () => {
  const editor = editorWith(3)
  const { document } = editor
  moveTo(editor, 1)
  editor.zyl_addFootnote()
  editor.zyl_enterText('why')
  document.cursor.type = DocPosType.Content
  const insertAt = (container: CBlockContainer, element: number) => {
    selectBodyRange(document, element, element)
    const fragment = copySelected(document)
    const [paragraph] = paragraphsOf(container)
    const [run] = runsOf(paragraph!)
    document.runAction(0, () => void insertFragment(fragment, new CParagraphNearPos(run!, 0)))
  }
  insertAt(document, 1)
  const texts = () => document.footnotes.notes.map(note => describe(note, { withMarks: false }))
  expect(texts()).toEqual(['{10} why', '{10} why'])
  makeTextCurrent(document, document.footnotes.notes[0]!)
  editor.zyl_enterText(' not')
  expect(new Set(texts()).size).toBe(2)
  enterHeaderFooter(document, 0, 'header')
  const header = currentText(document)
  leaveToBody(document)
  insertAt(header, 0)
  expect(describe(header, { withMarks: false })).toBe('line 1¶')
  expect(texts()).toHaveLength(2)
  insertAt(document.footnotes.notes[1]!, 0)
  expect(texts()).toEqual([' not{10} why', 'line 1¶{10} why'])
})

test('the page count in a footer is updated when pages are added', () => {
  const editor = editorWith(30)
  const { document } = editor
  enterHeaderFooter(document, 0, 'footer')
  document.runAction(0, () => addToParagraph(currentText(document), new CPageCountItem()))
  leaveToBody(document)
  const viewPort = new TestViewPort()
  document.viewPort = viewPort
  moveTo(editor, 29)
  editor.zyl_enterText('x')
  expect(viewPort.changed).not.toContain(0)
  editor.zyl_enterText('\n'.repeat(12))
  finishLayout(document)
  expect([viewPort.pagesCount, viewPort.changed.includes(0)]).toEqual([4, true])
})

test('redraws pages when undo moves the cursor into or out of a header', () => {
  const editor = editorWith(30)
  const { document } = editor
  write(editor, 0, 'header', 'one')
  const viewPort = new TestViewPort()
  document.viewPort = viewPort
  const drawn = () => viewPort.changed.splice(0).includes(2)
  moveTo(editor, 29)
  editor.zyl_enterText('x')
  drawn()
  editor.zyl_undo()
  expect([document.cursor.type, document.cursor.index]).toEqual([DocPosType.Content, 29])
  drawn()
  editor.zyl_undo()
  expect([document.cursor.type, drawn()]).toEqual([DocPosType.HdrFtr, true])
  pressKey(document, { key: 'Escape', ctrlKey: false, metaKey: false, shiftKey: false })
  expect([document.cursor.type, drawn()]).toEqual([DocPosType.Content, true])
})

test('redraws pages whose line numbers have changed', () => {
  const editor = editorWith(6)
  const { document } = editor
  for (const line of [4, 2]) {
    moveTo(editor, line)
    editor.zyl_addBreak(BreakKind.Page)
  }
  editor.zyl_setLineNumbers('document', { restart: NumberRestart.Continuous })
  const viewPort = (document.viewPort = new TestViewPort())
  finishLayout(document)
  const changedPages = (edit: () => void): readonly number[] => {
    document.pages.forEach((_, page) => drawDocumentPage(document, page, silentRenderer({})))
    viewPort.changed.length = 0
    edit()
    return [...new Set(viewPort.changed)]
  }
  moveTo(editor, 0)
  expect(changedPages(() => editor.zyl_enterText('x'))).toEqual([0])
  expect(changedPages(() => editor.zyl_enterText('\n'))).toEqual([0, 1, 2])
})

test('continuous line numbers continue in the next section, whatever its own first number is', () => {
  const editor = editorWith(4)
  const { document } = editor
  editor.zyl_setLineNumbers('document', { restart: NumberRestart.Continuous, start: 5 })
  moveTo(editor, 2)
  editor.zyl_addSectionBreak('continuous')
  editor.zyl_setLineNumbers('selection', { start: 1 })
  finishLayout(document)
  let numbers = ''
  const fillGlyph = (_glyph: number, x: number, _y: number, letters: readonly number[] = []) => {
    if (x < 5) numbers += String.fromCodePoint(...letters)
  }
  drawDocumentPage(document, 0, silentRenderer({ fillGlyph }))
  expect(numbers).toBe('56789')
})

test('table rows that would overlap the footnotes move to the next page', () => {
  const editor = editorWith(2)
  const { document } = editor
  moveTo(editor, 1)
  editor.zyl_addTable(2, 9)
  finishLayout(document)
  const table = document.content.find(element => element instanceof Table)!
  expect(table.getPartCount()).toBe(1)
  moveTo(editor, 0)
  editor.zyl_addFootnote()
  finishLayout(document)
  expect(table.getPartCount()).toBe(2)
  expect(table.getPartBounds(0).bottom).toBeLessThanOrEqual(document.footnotes.getNotesTop(0, 0))
})

test('text below several columns with notes ends above the highest of these notes', () => {
  const editor = editorWith(30)
  const { document } = editor
  moveTo(editor, 4)
  editor.zyl_addSectionBreak('continuous')
  moveTo(editor, 0)
  editor.zyl_setColumns({ num: 2, space: 6 })
  editor.zyl_addFootnote()
  editor.zyl_enterText('some words '.repeat(4))
  finishLayout(document)
  expect(document.columns.filter(({ page }) => page === 0).map(({ column }) => column)).toEqual([0, 1, 0])
  checkNotes(document)
})

test('footnotes take no room from text boxes', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('One\nTwo')
  moveTo(editor, 0)
  editor.zyl_addFootnote()
  editor.zyl_enterText('some words '.repeat(500))
  moveTo(editor, 1)
  document.cursor.type = DocPosType.Content
  editor.AddShapeOnCurrentPage('textRect')
  editor.zyl_enterText('line\n'.repeat(30))
  finishLayout(document)
  const lines = allDrawings(document).flatMap(box => box.getParagraphs().flatMap(({ parts }) => parts))
  expect(lines.filter(({ firstLine, lastLine }) => firstLine === lastLine)).toHaveLength(31)
})

test('endnotes begin where the footnotes leave room', () => {
  const editor = editorWith(2)
  const { document } = editor
  moveTo(editor, 1)
  editor.zyl_addFootnote()
  editor.zyl_enterText('some words '.repeat(130))
  moveTo(editor, 0)
  document.cursor.type = DocPosType.Content
  editor.zyl_addEndnote()
  finishLayout(document)
  const { page, y } = document.endnotes.notes[0]!.columns[0]!
  expect(y).toBeLessThan(document.footnotes.getNotesTop(page, 0) - 3)
  expect(document.footnotes.partsOn(page - 1)).toHaveLength(1)
})

test('a tap in a text column beside an endnote puts the cursor into the text', () => {
  const editor = editorWith(16)
  const { document, pointer } = editor
  editor.zyl_setColumns({ num: 2, space: 5 })
  moveTo(editor, 15)
  editor.zyl_addEndnote()
  finishLayout(document)
  const { page, x, y } = document.endnotes.notes[0]!.columns[0]!
  const textAfterTap = (left: number) => {
    const point = { page, x: left, y: y + 5 }
    pointer.down(point)
    pointer.up()
    return currentText(document)
  }
  expect([textAfterTap(10), textAfterTap(x + 5)]).toEqual([document, document.endnotes.notes[0]])
})

test('a table in a footnote shows all its rows, even if the note was first laid out in too little room', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_addFootnote()
  editor.zyl_enterText('note')
  editor.zyl_addTable(1, 2)
  finishLayout(document)
  const [note] = document.footnotes.notes
  const frame = { page: 0, column: 0, x: 0, xLimit: 100 }
  const heights = [100, 0, 100].map(room => layOutPart({ note: note!, part: 0 }, frame, 0, room).height)
  expect(heights[0]).toBeGreaterThan(12)
  expect(heights[2]).toBeCloseTo(heights[0]!)
})

test('shows a footnote in a repeated heading row only once', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_addTable(2, 80)
  editor.zyl_enterText('a\nb\nc')
  editor.zyl_addFootnote()
  finishLayout(document)
  const table = document.content.find(element => element instanceof Table)!
  const pages = () => [table.getPartCount(), ...[0, 1, 2].map(page => document.footnotes.partsOn(page).length)]
  expect(pages()).toEqual([2, 1, 0, 0])
  rowFields.TableHeader.set(table.rows[0]!, true)
  finishLayout(document)
  const draw = () => document.pages.forEach((_, page) => drawDocumentPage(document, page, silentRenderer({})))
  draw()
  expect(pages()).toEqual([2, 1, 0, 0])
})

test('a footnote in a table keeps its room when only text after the table changes', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_addTable(2, 2)
  editor.zyl_addFootnote()
  finishLayout(document)
  const notesTop = document.footnotes.getNotesTop(0, 0)
  expect(notesTop).toBeLessThan(document.getContentFrame(0).yLimit - 1)
  document.cursor.type = DocPosType.Content
  moveTo(editor, document.content.length - 1)
  editor.zyl_enterText('One line\nand another one')
  finishLayout(document)
  expect(document.footnotes.getNotesTop(0, 0)).toBeCloseTo(notesTop)
})

test('a note that grows stays below a table that reaches into its column', () => {
  const editor = editorWith(6)
  const { document } = editor
  editor.zyl_setColumns({ num: 2, space: 6 })
  moveTo(editor, 1)
  editor.zyl_addTable(1, 5)
  const table = document.content.find(element => element instanceof Table)!
  tableFields.TableLayout.set(table, TableLayout.Fixed)
  for (const { cells } of table.rows) for (const cell of cells) cell.setWidth(millimetres(60))
  moveTo(editor, document.content.length - 1)
  editor.zyl_addFootnote()
  editor.zyl_enterText('some words '.repeat(10))
  finishLayout(document)
  expect(document.footnotes.getNotesTop(0, 1)).toBeGreaterThanOrEqual(table.getPartBounds(0).bottom)
})

test('a repeated heading row has its list number on each page', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_addTable(1, 80)
  const table = document.content.find(element => element instanceof Table)!
  rowFields.TableHeader.set(table.rows[0]!, true)
  editor.zyl_enterText('a')
  editor.zyl_setList('1)')
  finishLayout(document)
  expect(table.getPartCount()).toBe(2)
  const shown = document.pages.map((_, page) => {
    let text = ''
    const fillGlyph = (_glyph: number, _x: number, _y: number, letters: readonly number[] = []) =>
      void (text += String.fromCodePoint(...letters))
    drawDocumentPage(document, page, silentRenderer({ fillGlyph }))
    return text
  })
  expect(shown).toEqual(['1)a', '1)a'])
})

test('a repeated heading row is in the right place after its table has moved', () => {
  const editor = editorWith(2)
  const { document } = editor
  moveTo(editor, 1)
  editor.zyl_addTable(2, 20)
  const table = document.content.find(element => element instanceof Table)!
  rowFields.TableHeader.set(table.rows[0]!, true)
  editor.zyl_enterText('H')
  const headingPlaces = (): readonly string[] => {
    finishLayout(document)
    const found: string[] = []
    document.pages.forEach((_, page) => {
      const fillGlyph = (_glyph: number, x: number, y: number, letters: readonly number[] = []) => {
        if (letters[0] === 72) found.push(`${page}: ${x.toFixed(2)} ${y.toFixed(2)}`)
      }
      drawDocumentPage(document, page, silentRenderer({ fillGlyph }))
    })
    return found
  }
  const check = (step: string): void => {
    const shown = headingPlaces()
    expect(shown.length, step).toBeGreaterThan(1)
    table.layout.headingCopies = undefined
    expect(shown, step).toEqual(headingPlaces())
    const [original = 0, ...copies] = shown.map(headingPlace => Number(headingPlace.split(' ')[1]))
    const { parts } = table.layout
    copies.forEach((x, i) => expect(x - parts[i + 1]!.x, step).toBeCloseTo(original - parts[0]!.x, 1))
  }
  check('first')
  moveTo(editor, 0)
  for (const step of ['Enter', 'Enter again']) {
    editor.zyl_enterText('\n')
    check(step)
  }
  editor.zyl_setPageSetup({ left: 8, right: 2, top: 7 })
  check('margins')
  editor.zyl_setPageSetup({ orientation: PageOrientation.Landscape })
  check('turned')
  editor.zyl_setColumns({ num: 2, space: 5 })
  check('columns')
  for (let i = 0; i < 4; i++) {
    editor.zyl_undo()
    check(`undo ${i}`)
  }
})

test("a heading row that continues on the next page isn't repeated there", () => {
  const editor = editorWith(9)
  const { document } = editor
  moveTo(editor, 8)
  editor.zyl_addTable(1, 3)
  const table = document.content.find(element => element instanceof Table)!
  rowFields.TableHeader.set(table.rows[0]!, true)
  editor.zyl_enterText('a\nb\nc\nd\ne\nf')
  finishLayout(document)
  expect(table.layout.parts.map(({ last, headingTop }) => [last, headingTop])).toEqual([
    [0, undefined],
    [2, undefined],
  ])
})

test("typing in a long table doesn't lay out other rows again, even if the table has a footnote", () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_addTable(2, 200)
  editor.zyl_addFootnote()
  const table = document.content.find(element => element instanceof Table)!
  makeTextCurrent(document, table.rows[120]!.cells[0]!.content)
  editor.zyl_enterText('a')
  finishLayout(document)
  const partsOf = () => [70, 190].map(row => table.rows[row]!.parts)
  const [above, below] = partsOf()
  editor.zyl_enterText('b')
  finishLayout(document)
  expect(partsOf()[0]).toBe(above)
  expect(partsOf()[1]).toBe(below)
})

test('a note moves with its text before the following pages are laid out', () => {
  const editor = editorWith(100)
  const { document } = editor
  moveTo(editor, 80)
  editor.zyl_addFootnote()
  finishLayout(document)
  document.viewPort = new TestViewPort()
  selectBodyRange(document, 2, 78)
  editor.zyl_removeSelected()
  expect(document.flow.isFinished).toBe(false)
  const [part] = document.footnotes.partsOn(0)
  expect(part?.note.columns[0]?.page).toBe(0)
})

test('notes of a table row are in one column if their line finds no room in the first', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_setPageSetup({ width: 90, height: 60, left: 5, right: 5, top: 5, bottom: 5 })
  editor.zyl_setColumns({ num: 2, space: 5 })
  const addNote = (words: number): void => {
    editor.zyl_addFootnote()
    editor.zyl_enterText('some words '.repeat(words))
  }
  editor.zyl_enterText('line\n'.repeat(12))
  addNote(60)
  makeTextCurrent(document, document)
  editor.zyl_addTable(2, 1)
  const [first, second] = document.content.find(element => element instanceof Table)!.rows[0]!.cells
  typeTextIn(second!.content, 'line\n'.repeat(30))
  typeTextIn(first!.content, 'line\n'.repeat(10))
  for (let note = 0; note < 2; note++) {
    makeTextCurrent(document, first!.content)
    addNote(30)
  }
  finishLayout(document)
  checkNotes(document)
})

test('if the numbers of pages change, the cursor moves to the header that its page shows now', () => {
  const editor = editorWith(20)
  const { headersFooters } = editor.document
  enterHeaderFooter(editor.document, 0, 'header')
  editor.HeadersAndFooters_DifferentOddandEvenPage(true)
  editor.zyl_enterText('odd')
  editor.zyl_SetSectionStartPage(2)
  editor.zyl_enterText('even')
  const shown = () =>
    [0, 1].map(page => describe(headersFooters.pages.get(page)!.header!.content, { withMarks: false }))
  expect(shown()).toEqual(['even', 'odd'])
  editor.zyl_undo()
  editor.zyl_undo()
  editor.zyl_enterText('!')
  expect(shown()).toEqual(['odd!', ''])
})
