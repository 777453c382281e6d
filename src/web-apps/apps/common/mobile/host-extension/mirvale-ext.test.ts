/*
 * Checks the extension object against a fake spreadsheet editor and a stubbed app, and checks the
 * font order and the search for app information directly. Tests build their extension with
 * createExtension(), which puts the shared `editor` behind it and answers calls to the app from
 * the shared `answers`. Both are renewed before each test and `answers` is read at the time of a
 * call, so a test can change the app's reply after it has created the extension. The fake clock
 * drives Date.now() as well as the timers, so advancing it moves the touch times and the closing
 * delay together.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { AppInfo } from '../../../../../editor91/app-info'
import { c_oZylMergeOptions } from '../../../../../engine/common/base/constants/merge-options'
import type { DocumentKind } from '../../../../../engine/common/editor/document-io/format-of-bytes'
import { NoteEditor } from '../../../../../../test/note-editor'
import { EditorHolder } from '../services/editor-api'
import type { Gateway } from '../services/contracts'
import type { Question } from '../ui/dialogs'
import type { CellCommands } from './cell-queries'
import { resortFonts } from './font-lists'
import { findAppInfo } from './host-page-access'
import { FrameExtension } from './mirvale-ext'

/** Spreadsheet editor with only the commands that the extension object calls. */
class SheetEditor extends NoteEditor implements CellCommands {
  /**
   * A test sets these fields to describe the selected cells. The commands below read them at each
   * call, so a change also reaches an extension that already exists.
   */
  names = ['A', 'B']
  hasCellInput = true
  merge: number = c_oZylMergeOptions.None
  isLocked = false
  losesData = false

  zyl_getWorksheetsCount = () => this.names.length
  zyl_getWorksheetName = (index: number) => this.names[index]!
  zyl_getActiveWorksheetIndex = () => 1
  zyl_getCellInfo = () => ({
    zyl_getXfs: () => ({ zyl_getWrapText: () => true }),
    zyl_getMerge: () => this.merge as 0,
    zyl_getLocked: () => this.isLocked,
    zyl_getAutoFilterInfo: () => null,
  })
  zyl_mergeCellsDataLost = () => this.losesData
  /**
   * Keeps the option as the new state of the cells, so isCellMerged() shows afterwards whether a
   * merge has really been carried out.
   */
  zyl_mergeCells = (option: number) => void (this.merge = option)
  zyl_isCellInputFocused = () => this.hasCellInput
  zyl_closeCellEditor = vi.fn<() => void>()
  zyl_blurCellInput = () => void (this.hasCellInput = false)
}

let editor: SheetEditor
/** Results of the app's operations, by name. Other operations return undefined. */
let answers: Record<string, unknown>

/**
 * Creates an extension around the current `editor`. The editor has the cell commands even for
 * 'word', so there only the document type makes the extension treat it as no spreadsheet. The
 * frame needs addEventListener() because the constructor may start to watch for script errors. The
 * empty gateway is enough as long as a test saves nothing.
 */
function createExtension(documentType: DocumentKind = 'word'): FrameExtension {
  const appInfo = new AppInfo('')
  vi.spyOn(appInfo.bridge, 'MirvaleNativeInvoke').mockImplementation(operation => answers[operation])
  const frame = { addEventListener() {} } as unknown as Window
  const editorApi = new EditorHolder<SheetEditor>()
  editorApi.set(editor)
  return new FrameExtension({ frame, documentType, appInfo, gateway: {} as Gateway, editorApi })
}

beforeEach(() => {
  vi.useFakeTimers()
  editor = new SheetEditor()
  answers = {}
})

afterEach(() => vi.useRealTimers())

test('getSheetsInfo returns the sheets of a spreadsheet, and null for other documents', () => {
  expect(createExtension('cell').getSheetsInfo()).toBe('{"sheetNames":["A","B"],"activeSheetIndex":1}')
  expect(createExtension('word').getSheetsInfo()).toBeNull()
})

// Lengths of undefined and 0 both fall back to 50. In the case with the emoji, cutting "on😀" after
// 3 code units leaves "on" and the first half of a surrogate pair, which is then removed.
test.each([
  ['one line', '  one\n\n two', undefined, 'one two'],
  ['50 characters if no length is given', 'x'.repeat(80), 0, 'x'.repeat(50)],
  ['the given number of characters', 'one two', 3, 'one'],
  ['only complete characters', 'on😀', 3, 'on'],
  ['nothing from an empty document', '', 5, ''],
])('getDocumentHead returns %s', (_, text, length, head) => {
  // This editor ignores the requested length, so the extension itself has to shorten the text.
  editor.zyl_getDocumentHead = () => text
  expect(createExtension().getDocumentHead(length)).toBe(head)
})

test('a popup is closed only once', () => {
  const extension = createExtension()
  const close = vi.fn<() => void>()
  extension.pop_registerCallback(close)
  // The first call forgets the callback before running it, so the second finds none and returns 0.
  expect([extension.pop_tryClose(), extension.pop_tryClose()]).toEqual([1, 0])
  extension.pop_registerCallback(close)
  extension.pop_clear()
  // The count of 1 is still the call from the first round. pop_clear() drops the callback without
  // running it.
  expect([extension.pop_tryClose(), close.mock.calls.length]).toEqual([0, 1])
})

describe('fonts', () => {
  test('fonts for official documents come first', () => {
    // The ranks are the positions of the first matching fragment: 2 for "宋体 Bold", 3 for "SimSun"
    // and 9 for "KaiTi". "Arial" and "Calibri" match none, share rank 10 and keep their order
    // because the sort is stable.
    const fonts = ['Arial', 'SimSun', '宋体 Bold', 'KaiTi', 'Calibri'].map(name => ({ name }))
    const names = resortFonts(fonts).map(({ name }) => name)
    expect(names).toEqual(['宋体 Bold', 'SimSun', 'KaiTi', 'Arial', 'Calibri'])
  })

  test('font sizes have Chinese names, except in the global edition', () => {
    const extension = createExtension()
    // 12 is offered both as "小四" and as a plain number, and the Chinese entry wins because it
    // comes first in the list. 11 exists only as a number, and 13 isn't offered.
    expect([10.5, 12, 11, 13].map(size => extension.getFontSizeName(size))).toEqual(['五号', '小四', '11', undefined])
    answers = { isInGlobal: true }
    const globalExtension = createExtension()
    expect(globalExtension.getFontSizeName(12)).toBeNull()
    // Finding the bare number 12 shows that the list holds numbers here, not objects with a name
    // and a value.
    expect(globalExtension.getFontSizeList()).toContain(12)
  })
})

describe('cells', () => {
  // Wrapping depends only on the lock, whereas merging also needs an option other than Disabled.
  // Locked cells therefore lose both buttons although their merge option is None.
  test.each([
    ['separate cells', c_oZylMergeOptions.None, false, { isMerged: false, canMerge: true, canWrap: true }],
    ['merged cells', c_oZylMergeOptions.Merge, false, { isMerged: true, canMerge: true, canWrap: true }],
    [
      'cells that cannot be merged',
      c_oZylMergeOptions.Disabled,
      false,
      { isMerged: false, canMerge: false, canWrap: true },
    ],
    ['locked cells', c_oZylMergeOptions.None, true, { isMerged: false, canMerge: false, canWrap: false }],
  ])('the buttons for merging and wrapping are right for %s', (_, merge, isLocked, expected) => {
    Object.assign(editor, { merge, isLocked })
    const extension = createExtension('cell')
    expect({
      isMerged: extension.isCellMerged(),
      canMerge: extension.enableCellMerge(),
      canWrap: extension.enableCellAutoWrap(),
    }).toEqual(expected)
  })

  // The answer is the index of the chosen button in `answers`: 0 is cancel and 1 is OK. Closing
  // the question gives undefined, which must not count as agreement.
  test.each([
    ['does nothing if the user closes the question', undefined, false],
    ['does nothing if the user cancels', 0, false],
    ['merges the cells if the user agrees', 1, true],
  ])('a merge that would lose data %s', async (_, answer, isMerged) => {
    const extension = createExtension('cell')
    const ask = vi.fn(async (_question: Question) => answer)
    // The marks around the key show that the texts of the question have passed through the
    // translation, which may be set after the extension is created.
    extension.setTranslation(key => `«${key}»`)
    extension.setDialogs({ ask })
    editor.losesData = true
    extension.mergeCells()
    // mergeCells() returns before the question is asked, so the timers and promises have to run
    // before the result can be checked.
    expect(ask).not.toHaveBeenCalled()
    await vi.runAllTimersAsync()
    expect(ask.mock.calls[0]?.[0]).toMatchObject({
      text: '«ContextMenu.warnMergeLostData»',
      answers: [{ text: '«ContextMenu.menuCancel»' }, { text: '«ContextMenu.textOk»' }],
    })
    expect(extension.isCellMerged()).toBe(isMerged)
  })
})

describe('keyboard and touches', () => {
  test.each([
    ['closes if the keyboard stays away', false, 1],
    ['stays open if the keyboard comes back', true, 0],
  ])('the cell editor %s', (_name, isKeyboardVisible, closed) => {
    const extension = createExtension('cell')
    extension.onKeyboardVisible(false)
    vi.advanceTimersByTime(299)
    expect(editor.zyl_closeCellEditor).not.toHaveBeenCalled()
    // The reply is set after the timer has started and 1 ms before it fires at 300 ms. It matters
    // only because the keyboard is queried when the timer fires, not when the keyboard disappears.
    answers = { isKeyboardVisible }
    vi.advanceTimersByTime(1)
    expect(editor.zyl_closeCellEditor).toHaveBeenCalledTimes(closed)
  })

  test('the cell editor stays open while a panel replaces the keyboard', () => {
    const extension = createExtension('cell')
    answers = { isKeyboardVisible: false }
    extension.onKeyboardVisible(false)
    // Holding cancels the timer that the line above has started, and the next keyboard report
    // starts none while the hold lasts. Releasing the hold doesn't start one either, so the editor
    // is still open 800 ms later.
    extension.holdCellInput(true)
    extension.onKeyboardVisible(false)
    vi.advanceTimersByTime(400)
    extension.holdCellInput(false)
    vi.advanceTimersByTime(400)
    expect(editor.zyl_closeCellEditor).not.toHaveBeenCalled()
  })

  test('two quick touches count as one double click', () => {
    const extension = createExtension('cell')
    // Each touch starts and ends at the same instant, so `pause` is exactly the time between the
    // end of one touch and the start of the next.
    const tapAfter = (pause: number) => {
      vi.advanceTimersByTime(pause)
      extension.cell_onTouchStart()
      const answer = [extension.cell_isDoubleClick(), extension.cell_isDoubleClick()]
      extension.cell_onTouchEnd()
      return answer
    }
    // The first touch has no predecessor. The second follows after 150 ms, within the limit of
    // 200, and its second query returns false because the first has used up the interval. 250 ms
    // is too long.
    expect([tapAfter(0), tapAfter(150), tapAfter(250)]).toEqual([
      [false, false],
      [true, false],
      [false, false],
    ])
  })

  test('typing continues in a cell that is selected by a short touch', () => {
    const extension = createExtension('cell')
    const touch = (milliseconds: number) => {
      extension.cell_onTouchStart()
      vi.advanceTimersByTime(milliseconds)
      return extension.cell_shouldRefocusOnSelection()
    }
    // The limit of 400 ms is inclusive. The second query belongs to the same touch, which has
    // already been answered.
    expect([touch(400), extension.cell_shouldRefocusOnSelection(), touch(401)]).toEqual([true, false, false])
    editor.hasCellInput = false
    expect(touch(0)).toBe(false)
  })
})

describe('findAppInfo', () => {
  // Without a parent the page is its own parent, as the top window of a browser is. The search
  // relies on this to stop.
  const page = (parent?: object, members = {}) => {
    const window: Record<string, unknown> = { ...members }
    window.parent = parent ?? window
    return window as unknown as Window
  }
  // Reading `AppInfo` throws here, as a browser does for a page of another origin, while `parent`
  // stays readable so that the search can go on.
  const foreign = (parent?: object) => {
    const window = page(parent)
    return Object.defineProperty(window, 'AppInfo', {
      get() {
        throw new DOMException('Blocked', 'SecurityError')
      },
    })
  }

  test('finds the app information beyond pages of other origins', () => {
    const appInfo = new AppInfo('?env=ios')
    expect(findAppInfo(page(foreign(page(undefined, { AppInfo: appInfo }))), 'word')).toBe(appInfo)
  })

  test('returns default values if no page has app information', () => {
    const appInfo = findAppInfo(page(foreign()), 'cell')
    // The document type comes from the argument of findAppInfo(), which puts it into the address
    // of the default information.
    expect(appInfo).toMatchObject({ env: '', documentType: 'cell', debug: false })
    expect(appInfo.fontsHost).toBe('/assets/editor91/v104/fonts/cn')
    expect(appInfo.bridge.MirvaleNativeInvoke('isTablet')).toBe(false)
  })
})
