/*
 * Checks in which order and at what time a SaveQueue shows the indicator, obtains the file, passes
 * it to the app and reports the result. A request goes through the gateway to the editor, which
 * writes the document. The file's address comes back through the editor's callback, and the
 * simulated app answers a save 10 ms after it receives the address. Calls to the app and results
 * for callers go into one log, so a single comparison covers their order. The waiting times in the
 * tests are sums of the queue's delays and these 10 ms, usually with 1 ms to spare.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { c_oZylFileType } from '../../../../../engine/common/editor/document-io/file-types'
import { NoteEditor } from '../../../../../../test/note-editor'
import { zyl_CDownloadOptions } from '../../../../../engine/common/editor/document-io/write-document'
import { platform } from '../../../../../engine/common/base/platform'
import { resetEngine } from '../../../../../engine/common/base/reset-engine'
import { SaveQueue } from './save-queue'

let editor: NoteEditor
let saveQueue: SaveQueue
/** Calls to the app and results that callers received. */
let log: string[]
/** Returns the app's result code for a file, or undefined if the app doesn't answer. */
let answerSave: (address: string) => number | undefined
/** Time that the frame takes to create the address of a file, in ms. */
let writingTime: number

beforeEach(() => {
  resetEngine()
  vi.useFakeTimers()
  log = []
  answerSave = () => 0
  writingTime = 0
  // Assigned anew before each test, which also undoes the replacement that the test of a failed
  // write makes.
  platform.fileAddress = async bytes => {
    if (writingTime > 0) await new Promise(resolve => setTimeout(resolve, writingTime))
    // The bytes of the file become its address, so the log entries show what was written.
    return String.fromCharCode(...bytes)
  }
  editor = new NoteEditor()
  editor.zyl_openDocumentBytes(new TextEncoder().encode('DOCY;a.'))
  // `saveQueue` is assigned only below. The callback reads the variable when an address arrives,
  // so it reaches the queue of the current test.
  editor.zyl_registerCallback('zyl_onDownloadUrl', url => saveQueue.onRequestDownloadFinished(url))
  saveQueue = new SaveQueue({
    editor: () => editor,
    gateway: { fireDownloadAs: () => void editor.zyl_DownloadAs(new zyl_CDownloadOptions(c_oZylFileType.DOCX)) },
    // Logs the call before working out the answer, so an operation that throws still leaves its
    // entry. Only save2App is answered, and the answer comes from a timer, after the call has
    // returned. Code 0 means success.
    callApp(operation, ...args) {
      log.push([operation, ...args].join(' '))
      if (operation !== 'save2App') return
      const code = answerSave(String(args[0]))
      if (code !== undefined) setTimeout(() => saveQueue.onSave2AppFinished(code), 10)
    },
  })
})

afterEach(() => vi.useRealTimers())

/**
 * The asynchronous variant also lets promise callbacks run between the timers, which a save needs
 * to get from one step to the next.
 */
const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)
const save = ({ isFinal = false } = {}) => saveQueue.request2Save(code => log.push(`saved ${code}`), isFinal)
/**
 * Empties the log as well, so each expectation covers only what has happened since the previous
 * one.
 */
const takeLog = () => log.splice(0)

/** Returns the log of a successful save. */
const savedWith = (text: string) => ['showLoading', `save2App DOCY;${text}.`, 'hideLoading', 'saved 0']

test('an unmodified document is written immediately', async () => {
  void save()
  // No time passes before the file is written, so 10 ms for the app's answer and 1 ms to spare are
  // enough.
  await wait(11)
  expect(takeLog()).toEqual(savedWith('a'))
})

test('changes are sent before the document is written, and the file contains text that is still being typed', async () => {
  editor.type('b')
  editor.pendingText = 'c'
  void save()
  await wait(999)
  expect(takeLog()).toEqual(['showLoading'])
  // Replaces the pending "c". The file still contains both letters, so "c" was taken into the text
  // earlier and "d" just before writing, at 1000 ms. The app answers at 1010 ms, and the waits add
  // up to 1011.
  editor.pendingText = 'd'
  await wait(12)
  expect(takeLog()).toEqual(savedWith('abcd').slice(1))
  expect(editor.isDocumentModified()).toBe(false)
})

test('saving and leaving wait for what is being pasted', async () => {
  const paste = () =>
    editor.pastes.follow(new Promise(resolve => setTimeout(resolve, 500)).then(() => editor.type('b')))
  void paste()
  void save({ isFinal: true })
  // The paste takes 500 ms, sending its change 1000 and the answer 10, so the save ends at 1510
  // ms.
  await wait(1600)
  expect(takeLog()).toEqual(savedWith('ab'))
  void paste()
  // Logs the text at the moment of resolving. "abb" shows that the second paste had already
  // changed the document by then.
  void saveQueue.whenIdle().then(() => log.push(editor.text))
  await wait(500)
  expect(takeLog()).toEqual(['abb'])
})

test('a document that always has unsent changes is written at the fifth check', async () => {
  // With an empty zyl_Save() the changes are never sent. The checks are a second apart, the first
  // four each try to send, and the fifth writes the file at 4000 ms regardless.
  const zyl_Save = vi.spyOn(editor, 'zyl_Save').mockImplementation(() => {})
  editor.type('b')
  void save()
  await wait(3999)
  expect(takeLog()).toEqual(['showLoading'])
  await wait(12)
  expect(takeLog()).toEqual(savedWith('ab').slice(1))
  expect(zyl_Save).toHaveBeenCalledTimes(4)
  expect(editor.isDocumentModified()).toBe(false)
})

describe('a failed save hides the indicator and leaves the document modified', () => {
  // A code from the app reaches the caller unchanged, here 2. If there is no file to pass on, the
  // app isn't called and the caller gets 1.
  test.each<[string, () => void, string[]]>([
    ['the app cannot store the file', () => (answerSave = () => 2), ['save2App DOCY;ab.', 'hideLoading', 'saved 2']],
    [
      'no file is written',
      () => (platform.fileAddress = () => Promise.reject(new Error('No room'))),
      ['hideLoading', 'saved 1'],
    ],
  ])('%s', async (_name, fail, end) => {
    editor.type('b')
    fail()
    void save()
    await wait(1011)
    expect(takeLog()).toEqual(['showLoading', ...end])
    expect(editor.isDocumentModified()).toBe(true)
  })

  test('the app lacks the operation', async () => {
    editor.type('b')
    answerSave = () => {
      throw new Error('Unknown operation')
    }
    // The expectation is attached before the clock moves, because a rejection without a handler
    // would count as an unhandled error. The caller learns of this failure twice: through code 1
    // and through the rejected promise.
    const ended = expect(save()).rejects.toThrow('Unknown operation')
    await wait(1011)
    await ended
    expect(takeLog()).toEqual(['showLoading', 'save2App DOCY;ab.', 'hideLoading', 'saved 1'])
    expect(editor.isDocumentModified()).toBe(true)
  })
})

test('a final save fails if the user types while the app stores the file', async () => {
  void save({ isFinal: true })
  // The app received the file at once and answers at 10 ms, so "b" is typed in between and is not
  // in the stored file.
  await wait(5)
  editor.type('b')
  await wait(10)
  expect(takeLog().at(-1)).toBe('saved 1')
  expect(editor.isDocumentModified()).toBe(true)
  // Undoing leads back to the text that the app has stored, so nothing is left to save.
  editor.zyl_undo()
  expect(editor.isDocumentModified()).toBe(false)
})

test('a final save fails if typed text is still pending after the app has stored the file', async () => {
  void save({ isFinal: true })
  await wait(5)
  editor.pendingText = 'b'
  await wait(10)
  expect(takeLog().at(-1)).toBe('saved 1')
  // The pending letter has become part of the text, so it isn't lost, but the stored file lacks
  // it. Reporting success would let the caller leave with an unsaved change.
  expect(editor.text).toBe('ab')
})

test('an unfinished formula in a cell fails a final save, but not an ordinary one', async () => {
  editor.type('b')
  const finishInput = vi.spyOn(editor, 'finishInput').mockReturnValue(false)
  void save({ isFinal: true })
  await wait(1011)
  // The app has stored the file, and only the reported result differs from that of a successful
  // save.
  expect(takeLog()).toEqual([...savedWith('ab').slice(0, -1), 'saved 1'])
  // Clears the recorded calls but keeps the return value of false, so the ordinary save would run
  // into the same obstacle if it asked.
  finishInput.mockClear()
  void save()
  await wait(1011)
  expect(takeLog()).toEqual(savedWith('ab'))
  expect(finishInput).not.toHaveBeenCalled()
})

describe('a document that is opened during a save', () => {
  const openAnother = () => editor.zyl_openDocumentBytes(new TextEncoder().encode('DOCY;z.'))

  test('is not written to the file of the previous one', async () => {
    editor.type('b')
    void save()
    await wait(500)
    // The save is still waiting for its changes to be sent, as the file is written only at 1000
    // ms. No save2App entry may follow, or the text "z" would replace the content of the previous
    // file.
    openAnother()
    await wait(1000)
    expect(takeLog()).toEqual(['showLoading', 'hideLoading', 'saved 1'])
  })

  test('does not count as modified when the app answers', async () => {
    editor.type('b')
    void save()
    await wait(1005)
    // Here the app received the old file at 1000 ms and answers at 1010. The save still succeeds
    // for that file, but its result must not affect the state of the document opened in between.
    openAnother()
    await wait(10)
    expect(takeLog()).toEqual(savedWith('ab'))
    expect(editor.isDocumentModified()).toBe(false)
  })
})

test('a save fails if pending input causes an error, and the next save succeeds', async () => {
  editor.type('b')
  void save()
  await wait(10)
  const commit = vi.spyOn(editor, 'commitPendingInput').mockImplementation(() => {
    throw new Error('Half a formula')
  })
  editor.type('c')
  await wait(1000)
  expect(takeLog()).toEqual(['showLoading', 'hideLoading', 'saved 1'])
  expect(editor.isDocumentModified()).toBe(true)
  // The second save shows that the error hasn't blocked the queue, and its file includes the "c"
  // typed during the failed one.
  commit.mockRestore()
  void save()
  await wait(1011)
  expect(takeLog()).toEqual(savedWith('abc'))
})

test('printing stores nothing, so the document still counts as modified', async () => {
  editor.type('b')
  void saveQueue.passOn('printFile')
  await wait(1001)
  // The indicator disappears as soon as the file exists, before the app is asked to print.
  expect(takeLog()).toEqual(['showLoading', 'hideLoading', 'printFile DOCY;ab.'])
  expect(editor.isDocumentModified()).toBe(true)
})

test('a save that is requested while a print waits for its file runs after the print', async () => {
  writingTime = 500
  void saveQueue.passOn('printFile')
  await wait(100)
  void save()
  // The print gets its file at 500 ms. Only then does the save start: it writes until 1000 ms and
  // has its answer at 1010, within the 1200 ms that pass in all.
  await wait(1100)
  expect(takeLog()).toEqual(['showLoading', 'hideLoading', 'printFile DOCY;a.', ...savedWith('a')])
})

test('a print gets no file if another caller requests one, and later operations still run', async () => {
  writingTime = 500
  void saveQueue.passOn('printFile')
  await wait(100)
  void saveQueue.requestDownload(address => log.push(`asked for ${address}`))
  await wait(500)
  void save()
  await wait(1100)
  // The print is passed on with an empty address, hence the space at the end of its entry. It has
  // to finish even so, because the save behind it would otherwise never start.
  expect(takeLog()).toEqual(['showLoading', 'hideLoading', 'printFile ', 'asked for DOCY;a.', ...savedWith('a')])
})

test('sharing follows a successful save before any other operation, and is skipped if the save fails', async () => {
  void saveQueue.shareFile()
  void saveQueue.passOn('shareAsPdf')
  await wait(20)
  // shareFile() takes no callback, so the entry with the result is left out.
  const saved = savedWith('a').slice(0, -1)
  // The PDF was requested before the save had ended, yet the sharing comes first. The save and the
  // sharing thus form one operation in the queue.
  expect(takeLog()).toEqual([...saved, 'shareFile', 'showLoading', 'hideLoading', 'shareAsPdf DOCY;a.'])
  answerSave = () => 1
  void saveQueue.shareFile()
  await wait(20)
  expect(takeLog()).toEqual(saved)
})

describe('an app that does not answer a save', () => {
  test('delays the next operation for 30 seconds', async () => {
    answerSave = () => undefined
    editor.type('b')
    void save()
    await wait(1001)
    void saveQueue.passOn('shareAsPdf')
    // The app received the file at 1000 ms, so the 30 seconds end at 31,000. This wait stops at
    // 30,991, just before.
    await wait(29_990)
    expect(takeLog()).toEqual(['showLoading', 'save2App DOCY;ab.'])
    // The document is still modified, so the PDF again needs a second for sending the changes and
    // is ready at about 32,000 ms. The caller of the save has received no result so far.
    await wait(1100)
    expect(takeLog()).toEqual(['hideLoading', 'showLoading', 'hideLoading', 'shareAsPdf DOCY;ab.'])
    expect(editor.isDocumentModified()).toBe(true)
  })

  test('can still answer later', async () => {
    answerSave = () => undefined
    editor.type('b')
    void save()
    // By now the queue has stopped waiting for the app. The late answer still reaches the caller
    // and marks the document as saved.
    await wait(40_000)
    saveQueue.onSave2AppFinished(0)
    await wait(0)
    expect(takeLog().at(-1)).toBe('saved 0')
    expect(editor.isDocumentModified()).toBe(false)
  })
})

test('saving a document that could not be opened succeeds without changing the app’s file', async () => {
  editor.zyl_openDocumentBytes(new TextEncoder().encode('DOCY;cut off'))
  void save()
  await wait(5000)
  // Neither the indicator nor save2App appears: the app gets no file that could replace its own
  // with incomplete content.
  expect(takeLog()).toEqual(['saved 0'])
})
