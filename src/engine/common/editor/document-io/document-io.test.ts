/*
 * Drives a `NoteEditor` through opening, version display, writing and the tracking of stored
 * states, with the platform's fetching and file addresses replaced by functions in memory. Tests
 * put content into `files`, and the registered callbacks turn what the editor raises into strings
 * in `events`. `takeEvents` empties that list, so a comparison covers exactly what was recorded
 * since the previous call.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { c_oZylError } from '../../base/constants/error-ids'
import { needCode } from '../../base/needs-code'
import { FetchError, platform } from '../../base/platform'
import { objectRegistry } from '../../base/object-registry'
import { resetEngine } from '../../base/reset-engine'
import { imageAddress } from '../../images/image-addresses'
import { registerDocumentCodec, registerFileWriter } from './document-codecs'
import { c_oZylFileType } from './file-types'
import { NoteEditor } from '../../../../../test/note-editor'
import { fetchDocumentEarly } from './early-document'
import { openDocumentBytes } from './open-document'
import { leaveVersion, showVersion } from './shown-version'
import { zyl_CDownloadOptions } from './write-document'

/**
 * Each character becomes one byte, so a test can write binary signatures as text: "\xD0" gives the
 * byte 0xD0.
 */
const bytesOf = (text: string) => Uint8Array.from(text, character => character.charCodeAt(0))
const {
  AddressUnreadableError,
  NeedsConversionError,
  UnknownFormatError,
  DamagedDocumentError,
  FileNotWrittenError,
  FileTypeUnsupportedError,
} = c_oZylError.ID

let editor: NoteEditor
let events: string[]
/** Files that can be fetched, by address. */
let files: Map<string, string>

beforeEach(() => {
  resetEngine()
  files = new Map()
  // The lookup happens during the call itself, not after an await, so a request made before
  // `files.set` fails or gets the old content. The test of early requests depends on this.
  platform.fetchBytes = async url => {
    const text = files.get(url)
    if (text === undefined) throw new FetchError(url, 404)
    return bytesOf(text)
  }
  platform.fileAddress = async (bytes, mimeType) => `${mimeType}:${String.fromCharCode(...bytes)}`
  editor = new NoteEditor()
  events = []
  editor.zyl_registerCallback('zyl_onDocumentContentReady', () => events.push('ready'))
  editor.zyl_registerCallback('zyl_onError', (id, level) => events.push(`error ${id} ${level}`))
  editor.zyl_registerCallback('zyl_onDownloadUrl', (url, type) => events.push(`file ${type} ${url}`))
  editor.zyl_registerCallback('zyl_onDocumentStateChanged', isModified =>
    events.push(isModified ? 'modified' : 'unmodified'),
  )
})

function takeEvents(): string[] {
  return events.splice(0)
}

describe('opening a document', () => {
  test.each([
    ['a payload', 'DOCY;Hello.', 'ready'],
    ['an address without a file', undefined, `error ${AddressUnreadableError} 1`],
    ['an office package', 'PK\x03\x04', `error ${NeedsConversionError} 1`],
    ['an older binary office file', '\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1', `error ${NeedsConversionError} 1`],
    ['a PDF', '%PDF-1.7', `error ${NeedsConversionError} 1`],
    ['an empty file', '', `error ${UnknownFormatError} 1`],
    ['another editor’s payload', 'XLSY;Hello.', `error ${UnknownFormatError} 1`],
    ['a payload that is cut off', 'DOCY;Hel', `error ${DamagedDocumentError} 1`],
  ])('opening %s raises one event', async (_name, content, event) => {
    // Without content the address stays unknown and the fetch rejects. An empty file does arrive,
    // as an empty array, so it gets as far as the format check and is refused there instead.
    if (content !== undefined) files.set('https://app.test/a b', content)
    await editor.zyl_openDocument({ doc: { url: 'https://app.test/a b', title: 'Letter' } })
    expect(takeEvents()).toEqual([event])
    expect([editor.isDocumentOpen, editor.documentTitle]).toEqual([event === 'ready', 'Letter'])
  })

  test.each([
    ['a document', 'DOCY;Old.'],
    ['an error', undefined],
  ])('a late response with %s does not replace a document that was opened after the request', async (_name, late) => {
    if (late !== undefined) files.set('late', late)
    const opening = editor.zyl_openDocument({ doc: { url: 'late' } })
    // This opening finishes before the call returns, since nothing in it has to be awaited, so
    // "ready" comes before "modified". It also increases `editor.openings`, so the late response
    // is dropped before it can change the title or report an error.
    editor.zyl_openDocumentBytes(bytesOf('DOCY;New.'))
    editor.type('!')
    await opening
    expect([editor.text, takeEvents()]).toEqual(['New!', ['ready', 'modified']])
  })

  test('a document that cannot be shown is not open', () => {
    editor.documentOpened = () => {
      throw new Error('No canvas')
    }
    editor.zyl_openDocumentBytes(bytesOf('DOCY;Hello.'))
    expect(takeEvents()).toEqual([`error ${DamagedDocumentError} 1`])
    expect(editor.isDocumentOpen).toBe(false)
  })

  test('a document is ready once it is shown, unless a later one has replaced it by then', async () => {
    const shown: (() => void)[] = []
    // Each opening is held here until its resolver is called. Both documents have been read by
    // then, but neither counts as open. When the first one resumes, it finds that `openings` has
    // moved on and returns without an event.
    editor.documentOpened = () => new Promise<void>(resolve => void shown.push(resolve))
    const openings = ['DOCY;a.', 'DOCY;b.'].map(text => openDocumentBytes(editor, bytesOf(text)))
    expect([editor.isDocumentOpen, takeEvents()]).toEqual([false, []])
    for (const show of shown) show()
    await Promise.all(openings)
    expect([editor.text, takeEvents()]).toEqual(['b', ['ready']])
  })

  test('a document waits for the code that it needs, and is dropped if another one is opened before that', async () => {
    let codeComes = (): void => {}
    const load = () => new Promise<void>(resolve => (codeComes = resolve))
    const read = (bytes: Uint8Array): void => {
      const text = String.fromCharCode(...bytes)
      // Until `load` has resolved, this interrupts the reading with `NeedsCode` before the text is
      // set, and `openDocumentBytes` reads the same bytes again afterwards.
      if (text.includes('chart')) needCode(load)
      editor.text = text
    }
    registerDocumentCodec({ kind: 'word', signature: 'DOCY', read, write: () => bytesOf('') })
    const late = openDocumentBytes(editor, bytesOf('DOCY;Old chart.'))
    editor.zyl_openDocumentBytes(bytesOf('DOCY;New.'))
    // The old document resumes only now and must return before its second reading, which would
    // otherwise replace the new text.
    codeComes()
    await late
    expect([editor.text, takeEvents()]).toEqual(['DOCY;New.', ['ready']])
    // Nothing calls `codeComes` again, so this would wait forever if code that has been loaded
    // were requested anew.
    await openDocumentBytes(editor, bytesOf('DOCY;New chart.'))
    expect([editor.text, takeEvents()]).toEqual(['DOCY;New chart.', ['ready']])
  })

  test('the document itself is shown while an older version waits for code', async () => {
    let isHeld = false
    editor.holdDocument = () => {
      isHeld = true
      return { history: editor.history, use: step => step(), restore: () => void (isHeld = false) }
    }
    const load = async () => {
      // The first reading of the version has been interrupted, so `showVersion` must have restored
      // the document before it loads code. Leaving then makes the request outdated, so the version
      // is not read again and nothing is held.
      expect(isHeld).toBe(false)
      await leaveVersion(editor)
    }
    registerDocumentCodec({ kind: 'word', signature: 'DOCY', read: () => needCode(load), write: () => bytesOf('') })
    files.set('old', 'DOCY;Old chart.')
    await showVersion(editor, { url: 'old' })
    expect([isHeld, takeEvents()]).toEqual([false, []])
  })

  test('pictures are found beside the shown version of the document', async () => {
    platform.baseAddress = 'https://app.test/editor/page.html'
    editor.holdDocument = () => ({ history: editor.history, use: step => step(), restore() {} })
    files.set('/a/letter', 'DOCY;New.').set('https://app.test/old/letter', 'DOCY;Old.').set('damaged', 'DOCY;')
    const picture = () => imageAddress('image1.png')
    await editor.zyl_openDocument({ doc: { url: '/a/letter' } })
    expect(picture()).toBe('https://app.test/a/media/image1.png')
    // This address resolves against the base address to the folder /editor/, which is in use while
    // the bytes are read. Reading fails, so `restoreDocument` must set the folder back to /a/.
    await showVersion(editor, { url: 'damaged' })
    expect(picture()).toBe('https://app.test/a/media/image1.png')
    await showVersion(editor, { url: 'https://app.test/old/letter' })
    expect(picture()).toBe('https://app.test/old/media/image1.png')
    await leaveVersion(editor)
    expect(picture()).toBe('https://app.test/a/media/image1.png')
    editor.zyl_openDocumentBytes(bytesOf('DOCY;Hello.'))
    expect(picture()).toBeUndefined()
  })

  test('objects that are read from a document do not count as new', () => {
    const read = vi.fn(() => objectRegistry.isLoading)
    registerDocumentCodec({ kind: 'word', signature: 'DOCY', read, write: () => bytesOf('') })
    editor.zyl_openDocumentBytes(bytesOf('DOCY;Hello.'))
    expect(read).toHaveReturnedWith(true)
  })

  test('a file that the page has requested early is not requested again, unless the early request has failed', async () => {
    const fetchBytes = vi.spyOn(platform, 'fetchBytes')
    const open = async (): Promise<readonly [text: string, requests: number]> => {
      await editor.zyl_openDocument({ doc: { url: 'note' } })
      return [editor.text, fetchBytes.mock.calls.length]
    }
    fetchDocumentEarly('note')
    files.set('note', 'DOCY;a.')
    expect(await open()).toEqual(['a', 2])
    fetchDocumentEarly('note')
    files.set('note', 'DOCY;b.')
    // The early request succeeded with the content of that moment, so "a" is shown and the total
    // rises only from 2 to 3. Its result is then used up, so the next opening fetches "b".
    expect(await open()).toEqual(['a', 3])
    expect(await open()).toEqual(['b', 4])
    fetchDocumentEarly('another')
    // The total rises by two, one request for each address, because an early result counts only
    // for its own address.
    expect(await open()).toEqual(['b', 6])
  })

  test.each([
    ['https%3A%2F%2Fapp.test%2Fa%20b', 'https://app.test/a b'],
    ['https://app.test/a%2520b', 'https://app.test/a%2520b'],
    ['https%3A%2F%2Fapp.test%2F%', 'https%3A%2F%2Fapp.test%2F%'],
  ])('the address %s is fetched as %s', async (url, fetched) => {
    // Only the expected address has a file, so any other decoding ends in an error event. An
    // address is decoded only if the colon after its scheme is encoded, and a stray "%" leaves it
    // as it was.
    files.set(fetched, 'DOCY;Hello.')
    await editor.zyl_openDocument({ doc: { url } })
    expect(takeEvents()).toEqual(['ready'])
  })
})

describe('writing a document', () => {
  const { DOCX, XLSX, TXT, PDF } = c_oZylFileType
  const payload = (text: string) => `file ${DOCX} application/octet-stream:DOCY;${text}.`

  beforeEach(() => {
    editor.zyl_openDocumentBytes(bytesOf('DOCY;Hello.'))
    takeEvents()
  })

  test('text that is still being typed is in the file, and counts as modified until the app has stored it', async () => {
    editor.pendingText = '!'
    await editor.zyl_DownloadAs(new zyl_CDownloadOptions(DOCX))
    expect(takeEvents()).toEqual(['modified', payload('Hello!')])
  })

  test('the file names the user who saves it, unless the host gives no id for the user', async () => {
    // The default applies when the editor passes no name, which is what must happen for the empty
    // id although the user's name is still "Ann".
    const write = (userName = 'as before') => bytesOf(userName)
    registerDocumentCodec({ kind: 'word', signature: 'DOCY', read() {}, write })
    for (const id of ['7', '']) {
      editor.user = { id, name: 'Ann' }
      await editor.zyl_DownloadAs(new zyl_CDownloadOptions(DOCX))
    }
    expect(takeEvents().map(event => event.split(':')[1])).toEqual(['Ann', 'as before'])
  })

  test('other file types are written by the writers registered for them', async () => {
    registerFileWriter({ fileType: TXT, mimeType: 'text/plain', write: async () => bytesOf(editor.text) })
    await editor.zyl_DownloadAs(new zyl_CDownloadOptions(TXT))
    expect(takeEvents()).toEqual([`file ${TXT} text/plain:Hello`])
  })

  test.each([
    ['a type without a writer', PDF, FileTypeUnsupportedError],
    ['the package of another editor', XLSX, FileTypeUnsupportedError],
    ['a writer that fails', TXT, FileNotWrittenError],
  ])('writing fails with an empty address and one error for %s', async (_name, fileType, error) => {
    // The failing writer is registered in all three cases but is reached only for TXT. PDF and
    // XLSX are refused as unsupported.
    const write = () => Promise.reject(new Error('No room'))
    registerFileWriter({ fileType: TXT, mimeType: 'text/plain', write })
    await editor.zyl_DownloadAs(new zyl_CDownloadOptions(fileType))
    expect(takeEvents()).toEqual([`error ${error} 0`, `file ${fileType} `])
  })

  test('nothing is written if the document could not be opened', async () => {
    // The document from the setup was readable, but this failed opening leaves the editor without
    // an open document, so DOCX is refused although it is a supported type.
    editor.zyl_openDocumentBytes(bytesOf('DOCY;Hel'))
    takeEvents()
    await editor.zyl_DownloadAs(new zyl_CDownloadOptions(DOCX))
    expect(takeEvents()).toEqual([`error ${FileNotWrittenError} 0`, `file ${DOCX} `])
  })
})

describe('states that the app has stored', () => {
  beforeEach(() => {
    editor.zyl_openDocumentBytes(bytesOf('DOCY;a.'))
    takeEvents()
  })

  test('sent changes count as unmodified until storing them fails', () => {
    editor.type('b')
    editor.pendingText = 'c'
    // Pending text is taken in before sending, so "c" belongs to the sent state. Sending gives
    // "unmodified" at once, and `withdrawSent` takes that back.
    editor.zyl_Save(false)
    expect([editor.text, editor.isDocumentModified()]).toEqual(['abc', false])
    editor.withdrawSent()
    expect(takeEvents()).toEqual(['modified', 'unmodified', 'modified'])
  })

  test('a change that is made while the app stores the file still counts as modified', () => {
    editor.type('b')
    editor.zyl_Save(false)
    // The state is captured before "c" is typed. Confirming the current state later would mark "c"
    // as stored too, whereas now undoing "c" returns to the stored state.
    const written = editor.history.currentState
    editor.type('c')
    editor.confirmStored(written)
    expect(editor.isDocumentModified()).toBe(true)
    editor.zyl_undo()
    expect(editor.isDocumentModified()).toBe(false)
  })

  test('nothing is sent while saving is stopped', () => {
    editor.type('b')
    editor.zyl_stopSaving()
    editor.zyl_Save(false)
    expect(editor.isDocumentModified()).toBe(true)
    editor.zyl_continueSaving()
    editor.zyl_Save(false)
    expect(editor.isDocumentModified()).toBe(false)
  })

  test.each([
    // text typed and stored, number of characters undone, text typed then, text after zyl_undoAllChanges
    ['bc', 0, 'de', 'abc'],
    ['bc', 2, '', 'abc'],
    ['bc', 0, '', 'abc'],
    ['bc', 1, 'd', 'a'],
  ])(
    'after storing %j, undoing %i characters and typing %j, undoing all changes leaves %j',
    (stored, undone, typed, remaining) => {
      // Each call makes one undo step on top of the opened "a". After "abc" is stored, undoing one
      // step and typing "d" gives "abd", from which "abc" can't be reached any more, so undoing
      // all changes goes back to "a". With two steps undone and nothing typed, "abc" still lies
      // ahead and is restored.
      for (const character of stored) editor.type(character)
      editor.confirmStored(editor.history.currentState)
      for (let i = 0; i < undone; i++) editor.zyl_undo()
      for (const character of typed) editor.type(character)
      editor.zyl_undoAllChanges()
      expect(editor.text).toBe(remaining)
    },
  )
})
