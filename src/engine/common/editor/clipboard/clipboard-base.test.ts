/*
 * Drives ClipboardBase with a small in-memory client, and replaces global objects to choose
 * whether a command goes through the phone app, the browser's clipboard or a desktop program. The
 * client records what is pasted, removed and reported, and the tests compare these records with
 * the result of the command. Tests about timing start a command without awaiting it, change the
 * selection, and let the browser answer afterwards. Others call fitForPhone and unpackPayload
 * directly, to check what is given up when a copy is too long and that packed payloads can be read
 * back.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { installTestPhone } from '../../../../../test/phone'
import { Random } from '../../../../../test/random'
import { encodeBase64 } from '../../base/base64'
import { c_oZylError } from '../../base/constants/error-ids'
import { ClipboardDataType, type CopyCollector } from '../../clipboard/clipboard-kinds'
import { copiedPicture } from '../../clipboard/drawing-html'
import { unpackPayload } from '../../clipboard/packed-payload'
import { ClipboardBase, type ClipboardClient } from './clipboard-base'
import { listenToClipboardEvents } from './clipboard-events'
import { fitForPhone, longestClip, longestFittingPayload } from './native-clipboard'
import { RunningPastes } from './running-pastes'

// ClipboardBase looks up the global objects anew for each command, so a stub that stayed would
// send the next test down another path.
afterEach(() => vi.unstubAllGlobals())

/** Text with a selection, which can be copied and cut. */
class TestClient implements ClipboardClient {
  /**
   * With copying allowed, gather doesn't call `refuse`, which can therefore stay empty.
   */
  readonly isCopyingAllowed = true
  readonly pastes = new RunningPastes()
  readonly pasted: unknown[] = []
  readonly removed: string[] = []
  readonly errors: number[] = []
  /**
   * Once completeCut has cleared this, canCopy returns false and a further copy finds nothing.
   */
  selected = 'one'

  refuse(): void {}
  reportError(id: number): void {
    this.errors.push(id)
  }
  prepareClipboardCommand(): void {}
  /**
   * Remembers the selection at the time of the call, not when the returned function runs. A paste
   * that has to wait can thus return to where it was requested.
   */
  holdSelection(): () => void {
    const { selected } = this
    return () => (this.selected = selected)
  }
  canCopy(): boolean {
    return this.selected !== ''
  }
  /**
   * Sets both kinds whatever is requested. Because there is a payload, the page keeps that and not
   * the text, so a paste of the kept copy shows up as "docData;one", while text from the browser
   * would be "one".
   */
  fillCopyData(collector: CopyCollector): void {
    collector.setData(ClipboardDataType.Text, this.selected)
    collector.setData(ClipboardDataType.Internal, `docData;${this.selected}`)
  }
  /**
   * Records the selection before clearing it, so that `removed` shows what was selected at the
   * moment of removal.
   */
  completeCut(): void {
    this.removed.push(this.selected)
    this.selected = ''
  }
  /**
   * Records just the data. Tests that care about the kind or the other arguments spy on this
   * method.
   */
  pasteData(_kind: unknown, data: unknown): void {
    this.pasted.push(data)
  }
}

test('a cut removes what was selected when it began, even if the browser refuses late, and the page can still paste it', async () => {
  let refuse = (): void => {}
  // The command runs up to this call before buttonCut returns, so `refuse` already rejects the
  // pending write when the test calls it.
  const write = (): Promise<void> => new Promise((_, reject) => (refuse = () => reject(new Error('refused'))))
  vi.stubGlobal('navigator', { clipboard: { write } })
  // Without this class, writeToBrowser would return false at once and the write would not be
  // pending.
  vi.stubGlobal('ClipboardItem', class {})
  const client = new TestClient()
  const clipboard = new ClipboardBase(client)
  const isCut = clipboard.buttonCut()
  client.selected = 'two'
  refuse()
  expect(await isCut).toBe(false)
  expect([client.removed, client.selected]).toEqual([['one'], 'two'])
  // The failed write leaves the copy marked as being in the page alone, so the paste skips the
  // browser and uses the kept payload.
  await clipboard.buttonPaste()
  expect(client.pasted).toEqual(['docData;one'])
})

test('content that cannot be read is neither copied nor cut', async () => {
  const client = new TestClient()
  vi.spyOn(client, 'fillCopyData').mockImplementation(() => {
    throw new Error('failed')
  })
  vi.stubGlobal('navigator', { clipboard: {} })
  // A cut removes the selection before the browser answers, so the empty `removed` shows that the
  // failure stopped it while the content was being gathered.
  expect([await new ClipboardBase(client).buttonCut(), client.removed]).toEqual([false, []])
  // The app's clipboard takes precedence over the browser's, so the same failure is now tested on
  // the other path.
  installTestPhone()
  expect([await new ClipboardBase(client).buttonCut(), client.removed]).toEqual([false, []])
})

test('a cut through the app takes the selection at the tap, even if it changes afterwards', async () => {
  installTestPhone()
  const client = new TestClient()
  // The path through the app has no `await` before the removal, so "one" is gone before the next
  // line changes the selection.
  const isCut = new ClipboardBase(client).buttonCut()
  client.selected = 'two'
  expect([await isCut, client.removed]).toEqual([true, ['one']])
})

test.each([
  ['x', 'one'],
  ['', 'two'],
])(
  'text that the browser provides late (%j) is pasted over the selection at the tap, unless it is empty',
  async (text, selected) => {
    // As `read` is called before buttonPaste returns, this is replaced by the real resolver before
    // the test uses it.
    let answer = (_items: unknown): void => {}
    vi.stubGlobal('navigator', { clipboard: { read: () => new Promise(resolve => (answer = resolve)) } })
    const client = new TestClient()
    const isPasted = new ClipboardBase(client).buttonPaste()
    client.selected = 'two'
    answer([{ types: ['text/plain'], getType: () => Promise.resolve(new Blob([text])) }])
    // With "x", the held selection "one" is restored before pasting. With empty text,
    // pasteByButton returns false before restoring anything, so the newer selection "two" stays.
    expect([await isPasted, client.pasted, client.selected]).toEqual([text !== '', text ? [text] : [], selected])
  },
)

test('if the browser refuses to read, the last copy is pasted unless something else may have been copied since', async () => {
  const refused = () => Promise.reject(new Error('refused'))
  vi.stubGlobal('navigator', { clipboard: { read: refused, write: () => Promise.resolve() } })
  vi.stubGlobal('ClipboardItem', class {})
  const client = new TestClient()
  const clipboard = new ClipboardBase(client)
  const { PasteRefusedError } = c_oZylError.ID
  // Nothing has been copied yet, so there is no kept copy to fall back on and the refusal is
  // reported.
  expect([await clipboard.buttonPaste(), client.errors]).toEqual([false, [PasteRefusedError]])
  await clipboard.buttonCopy()
  expect([await clipboard.buttonPaste(), client.pasted]).toEqual([true, ['docData;one']])
  const window = new EventTarget()
  let hasFocus = true
  // Minimal page whose focus the test controls. A blur of the window counts as leaving only if the
  // page as a whole has lost the focus.
  const page = Object.assign(new EventTarget(), { defaultView: window, hidden: false, hasFocus: () => hasFocus })
  listenToClipboardEvents(page as unknown as Document, clipboard)
  // The focus goes to a frame inside the page.
  window.dispatchEvent(new Event('blur'))
  expect([await clipboard.buttonPaste(), client.errors.length]).toEqual([true, 1])
  hasFocus = false
  window.dispatchEvent(new Event('blur'))
  // After the page was left, the kept copy may be outdated, so a second error is reported instead
  // of pasting it.
  expect([await clipboard.buttonPaste(), client.errors.length]).toEqual([false, 2])
  await clipboard.buttonCopy()
  // A new copy resets the mark that the page was left. This is the third successful paste, after
  // the two before the focus was lost.
  expect([await clipboard.buttonPaste(), client.pasted.length]).toEqual([true, 3])
})

test('browsers also get a copied picture as a file', async () => {
  const written: Record<string, Blob>[] = []
  vi.stubGlobal('navigator', { clipboard: { write: () => Promise.resolve() } })
  vi.stubGlobal(
    'ClipboardItem',
    class {
      /**
       * Keeps the parts that would be written, because the stubbed `write` ignores its argument.
       */
      constructor(parts: Record<string, Blob>) {
        written.push(parts)
      }
    },
  )
  const client = new TestClient()
  client.fillCopyData = collector => {
    // "AQID" is base64 for the bytes 1, 2 and 3, which the picture file must contain at the end.
    const html = '<p><img width="1" src="data:image/png;base64,AQID"></p>'
    collector.setData(ClipboardDataType.Html, html)
    collector.setData(ClipboardDataType.Image, copiedPicture(html)!)
  }
  await new ClipboardBase(client).buttonCopy()
  expect(Object.keys(written[0]!)).toEqual(['text/html', 'image/png'])
  expect(new Uint8Array(await written[0]!['image/png']!.arrayBuffer())).toEqual(new Uint8Array([1, 2, 3]))
})

test('HTML that is too long is refused with a message, but sheets paste the plain text instead', async () => {
  const client = new TestClient()
  // 200,000 rows of 14 characters make about 2.8 million characters.
  const html = `<table>${'<tr><td>1<td>2'.repeat(200_000)}</table>`
  expect(await new ClipboardBase(client).pasteTexts({ html, text: '1\t2\n' })).toBe(false)
  expect([client.pasted, client.errors]).toEqual([[], [c_oZylError.ID.PasteTooLongError]])
  // The added method lets pasteTexts fall back to the plain text that came with the HTML. The
  // first client lacks it and gets the error.
  const sheet = Object.assign(new TestClient(), { takesLongText: () => true })
  expect(await new ClipboardBase(sheet).pasteTexts({ html, text: '1\t2\n' })).toBe(true)
  expect([sheet.pasted, sheet.errors]).toEqual([['1\t2\n'], []])
})

const long = (length: number): string => 'x'.repeat(length)

// Each row holds a description, the copied data, and the expected text and HTML. An empty HTML
// makes buttonCopyNative write plain text and remember it, so that this page can still recognize
// its own copy.
test.each([
  [
    'a whole copy that is short enough',
    { text: 'a', html: '<p>a</p>', internal: 'docData;a' },
    'a',
    '<p class="docData;a">a</p>',
  ],
  [
    'the name of a copy instead of its payload if that is too long',
    { text: 'a', html: '<p>a</p>', internal: '*'.repeat(longestClip) },
    'a',
    '<p class="zylCopy;1">a</p>',
  ],
  [
    'a shorter payload if the whole one is too long',
    { text: 'a', html: '<p>a</p>', internal: '*'.repeat(longestClip), shorterPayloads: [() => 'pptData;AAAA'] },
    'a',
    '<p class="zylCopy;1 zylPacked;pptData;3;曘吀一">a</p>',
  ],
  [
    'a copy without formatting if that is too long',
    { text: 'a', html: `<p style="${long(longestClip)}"><span style="x">a</span></p>`, internal: 'docData;a' },
    'a',
    '<p class="zylCopy;1">a</p>',
  ],
  [
    'only the text of a copy if its HTML is too long',
    { text: 'a', html: long(longestClip), internal: 'docData;a' },
    'a',
    '',
  ],
  [
    'copied cells without formatting if that is too long',
    { text: 'a', html: `<table><td style="${long(longestClip)}">a</table>`, internal: 'xslData;AAAA' },
    'a',
    '<table class="zylCopy;1 zylPacked;xslData;3;曘吀一"><td>a</table>',
  ],
  [
    'copied cells with their payload, but without a table, if that is too long',
    { text: 'a', html: long(longestClip), internal: 'xslData;AAAA' },
    'a',
    '<p class="zylCopy;1 zylPacked;xslData;3;曘吀一"></p>',
  ],
  [
    'only the text of copied cells if there is no room for their payload',
    { text: long(longestClip), html: undefined, internal: 'xslData;AAAA' },
    long(longestClip),
    '',
  ],
  ['only the text of a copy that has no HTML', { text: 'a', html: undefined, internal: 'docData;a' }, 'a', ''],
  [
    'only the name of a copy if its text is too long',
    { text: long(8_000_001), html: '<p>a</p>', internal: 'docData;a' },
    '',
    '<p class="zylCopy;1"></p>',
  ],
])('the clipboard of phones gets %s', (_, data, text, html) => {
  expect(fitForPhone(data, '1')).toEqual({ text, html })
})

/**
 * In base64 this is about a third longer than `longestClip`, but the bytes are all zero, so it
 * becomes short when compressed.
 */
const body = encodeBase64(new Uint8Array(longestClip + 1))

// The columns are what another page can paste, the source, the length of the text, and the
// payload. A payload of "*" is not base64.
test.each([
  ['the payload', 'a document', longestClip + 1, `docData;DOCY;v10;${longestClip + 1};${body}`],
  ['the payload', 'a PDF file', 0, `pdfData;${body}`],
  ['the text', 'a document', longestClip + 1, 'docData;*'],
  ['nothing', 'a document', 8_000_001, 'docData;*'],
  ['nothing', 'a page without text', 0, 'pdfData;*'],
])(
  'other pages can paste %s of a copy from %s that is too long for the phone',
  async (expected, _, length, payload) => {
    installTestPhone()
    // Kept copies belong to each ClipboardBase, so a second one in the same test behaves like
    // another page and depends on what the clipboard holds.
    const [client, other] = [new TestClient(), new TestClient()]
    const text = long(length)
    client.fillCopyData = collector => {
      collector.setData(ClipboardDataType.Text, text)
      collector.setData(ClipboardDataType.Internal, payload)
    }
    const clipboard = new ClipboardBase(client)
    expect(await clipboard.buttonCopy()).toBe(true)
    expect([await clipboard.buttonPaste(), await new ClipboardBase(other).buttonPaste()]).toEqual([
      true,
      expected !== 'nothing',
    ])
    // The page that copied gets its full payload in every row, because it recognizes the copy and
    // uses the one it kept.
    expect(client.pasted).toEqual([payload])
    // Replaces long data by a label. Anything that is neither the payload nor the text becomes
    // false and fails the comparison.
    expect(other.pasted.map(data => (data === payload ? 'the payload' : data === text && 'the text'))).toEqual(
      expected === 'nothing' ? [] : [expected],
    )
    expect(other.errors).toEqual(expected === 'nothing' ? [c_oZylError.ID.PasteTooLongError] : [])
  },
)

// Both intact forms must give the same payload. A damaged one gives undefined instead of throwing,
// so that pasting can fall back to other content.
test.each([
  ['today', '曘吀一', 'pptData;AAAA'],
  ['before an update', 'Y2BgAAA=', 'pptData;AAAA'],
  ['with damage', '曘吀二', undefined],
])('a payload that was packed %s is read', (_, packed, payload) => {
  expect(unpackPayload(`zylPacked;pptData;3;${packed}`)).toBe(payload)
})

test('payloads that cannot be compressed are copied up to the promised length, and read again', () => {
  const random = new Random(1)
  // Base64 needs 4 characters for 3 bytes, hence three quarters of the promised length, less a
  // small margin.
  const most = Math.floor((longestFittingPayload * 3) / 4) - 8
  // Lengths from 0 to 19 cover each remainder of a division by 3, which decides the padding of
  // base64. The last length is 1% over the limit, and its payload must be left out.
  for (const length of [...Array(20).keys(), most, most * 1.01]) {
    const payload = `pdfData;${encodeBase64(Uint8Array.from({ length }, () => random.below(256)))}`
    const { html } = fitForPhone({ text: undefined, html: undefined, internal: payload }, 'page123')
    // Without a packed payload there is no match, so `packed` is undefined, as is the expected
    // value.
    const [, packed] = / (zylPacked;[^"]*)/.exec(html) ?? []
    expect(packed && unpackPayload(packed)).toBe(length > most ? undefined : payload)
  }
})

test('a desktop program around the page copies and pastes by itself', async () => {
  const run = vi.fn()
  vi.stubGlobal('ZylDesktopEditor', {})
  vi.stubGlobal('zyl_desktop_copypaste', run)
  const client = new TestClient()
  const clipboard = new ClipboardBase(client)
  // Nothing is removed here, because the desktop program gets the client and does the whole cut
  // itself.
  expect([await clipboard.buttonCut(), await clipboard.buttonPaste(), client.removed]).toEqual([true, true, []])
  expect(run.mock.calls).toEqual([
    [client, 'Cut'],
    [client, 'Paste'],
  ])
})

test('editors read the payload of HTML that has no content of its own', async () => {
  const client = new TestClient()
  const pasteData = vi.spyOn(client, 'pasteData')
  await new ClipboardBase(client).pasteTexts({ html: '<p class="xslData;one"></p>' })
  // The element is passed as undefined because it has neither text nor a picture, so it could not
  // replace a payload that the editor can't read.
  expect(pasteData).toHaveBeenCalledWith(ClipboardDataType.Internal, 'xslData;one', undefined, undefined)
})

// The payload is one of several class names in the first row, and sits below a wrapping element
// without a class in the second.
test.each([
  ['in the first element', '<p class="x docData;one">one</p>'],
  ['in a copy that the web view has wrapped', '<b style="font-weight:normal"><p class="docData;one">one</p></b>'],
])('finds the payload %s', async (_name, html) => {
  const client = new TestClient()
  await new ClipboardBase(client).pasteTexts({ html })
  expect(client.pasted).toEqual(['docData;one'])
})
