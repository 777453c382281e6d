/** Copying, cutting and pasting in an editor: through the app, through the browser, or otherwise within the page. */
import { c_oZylError, type ErrorId } from '../../base/constants/error-ids'
import {
  type ClipboardValues,
  ClipboardDataType,
  CopiedData,
  type CopyCollector,
} from '../../clipboard/clipboard-kinds'
import { escapeHtml } from '../../clipboard/copy-html-element'
import type { HtmlNode } from '../../clipboard/html/html-node'
import { unpackPayload, unpackText } from '../../clipboard/packed-payload'
import { classOfFirstElement } from '../../clipboard/payloads'
import { readFromBrowser, writeToBrowser } from './async-clipboard'
import { copyThroughElement } from './paste-element'
import {
  findNativeClipboard,
  fitForPhone,
  isKeptCopyName,
  keptCopyName,
  readNativeClip,
  withCarriedPayload,
} from './native-clipboard'
import type { RunningPastes } from './running-pastes'

const { Text, Html, Internal, Image, HtmlElement } = ClipboardDataType

/** Command object as the clipboard needs it. */
export interface ClipboardClient {
  /** Whether the host allows copying. If not, no content may leave the document. */
  readonly isCopyingAllowed: boolean
  readonly pastes: RunningPastes
  refuse(): void
  reportError(id: ErrorId): void
  /** Whether hundreds of thousands of lines can be pasted as text. */
  takesLongText?(): boolean
  /** Whether the selection contains anything that can be copied. */
  canCopy(): boolean
  /** Passes the selected content to the collector, in each of the requested kinds that it has. */
  fillCopyData(collector: CopyCollector, kinds: number): void
  /** Removes the selection after its content was copied. */
  completeCut(): void
  /**
   * Pastes the first of `data`, `element` and `text` that can be read. A returned promise is fulfilled when the content
   * is in the document.
   */
  pasteData<Kind extends ClipboardDataType>(
    kind: Kind,
    data: ClipboardValues[Kind],
    element?: HtmlNode,
    text?: string,
  ): void | Promise<void>
  /** Completes text that is still being typed. */
  prepareClipboardCommand(): void
  /**
   * Must be called before a paste has to wait. The returned function restores the selection, so that the content is
   * pasted where the user wanted it.
   */
  holdSelection(): () => void
}

interface KeptCopy {
  readonly id: string
  /** Payload with its prefix, or undefined if only text was copied. */
  readonly internal: string | undefined
  readonly text: string | undefined
}

let copyCount = 0
/** Random name that distinguishes the copies of this page from those of other pages. */
const pageName = Math.random().toString(36).slice(2)

export class ClipboardBase {
  /** Whether HTML that is pasted into the text of a cell keeps its fonts. */
  keepsFontsInCells = false
  /** Whether the selected content is being collected for a cut. */
  isCutting = false
  private readonly client: ClipboardClient
  /** Last copy. The page keeps it because the clipboard may have no room for all of it. */
  private keptCopy: KeptCopy | undefined = undefined
  /**
   * Plain text of the last copy, if the phone had no room for more. When this text is pasted, the page pastes the kept
   * copy instead.
   */
  private textOfKept: string | undefined = undefined
  /** Whether the last copy is only in this page, and not in the browser's clipboard. */
  private isKeptAlone = false
  /** Whether the user has left the page since the last copy, and may have copied something else. */
  private hasLeftPage = false
  /** Data for the page's own copy event, which is triggered by a command. */
  private handedOver: CopiedData | undefined = undefined

  constructor(client: ClipboardClient) {
    this.client = client
  }

  /**
   * Whether the editor must handle the clipboard keys, because the app provides the clipboard. In browsers, they arrive
   * as events of the page.
   */
  get handlesKeys(): boolean {
    return findNativeClipboard() !== undefined
  }

  buttonCopy(): Promise<boolean> {
    return this.copy(false)
  }

  /** Cuts the selection. What can't be copied stays in the document. */
  buttonCut(): Promise<boolean> {
    return this.copy(true)
  }

  private async copy(isCut: boolean): Promise<boolean> {
    const { client } = this
    client.prepareClipboardCommand()
    if (findNativeClipboard()) return this.buttonCopyNative(isCut)
    if (runOnDesktop(client, isCut ? 'Cut' : 'Copy')) return true
    return !isWithoutPage() && this.writeAsyncClipboard(isCut)
  }

  /** Copies or cuts through the app. */
  buttonCopyNative(isCut: boolean): boolean {
    const native = findNativeClipboard()
    const data = native && this.gather(isCut)
    if (!data) return false
    try {
      const { text, html } = fitForPhone(data, this.keptCopy?.id ?? '')
      native.setClipboardData(html === '' ? 'text' : 'html', text, html)
      this.textOfKept = html === '' && data.internal !== undefined ? text : undefined
    } catch {
      return false
    }
    if (isCut) this.client.completeCut()
    return true
  }

  /** Copies or cuts through the browser. */
  async writeAsyncClipboard(isCut: boolean): Promise<boolean> {
    const data = this.gather(isCut)
    if (!data) return false
    // The content can be removed immediately, because the page keeps the copy. Once the browser has responded,
    // something else may be selected.
    if (isCut) this.client.completeCut()
    this.isKeptAlone = true
    const { keptCopy } = this
    const { text, html, internal, image } = data
    const carried = html === undefined && internal === undefined ? undefined : withCarriedPayload(html, internal)
    const isWritten = (await writeToBrowser({ text, html: carried, image })) || this.copyByCommand(data)
    if (keptCopy === this.keptCopy) this.isKeptAlone = !isWritten
    return isWritten
  }

  /**
   * Returns the selected content, which the page also keeps for pasting. Returns undefined if there is none, or if it
   * can't be read or may not be copied.
   */
  private gather(isCut: boolean): CopiedData | undefined {
    const { client } = this
    if (!client.canCopy()) return undefined
    if (!client.isCopyingAllowed) {
      client.refuse()
      return undefined
    }
    const data = new CopiedData()
    this.isCutting = isCut
    try {
      client.fillCopyData(data, Text | Html | Internal | Image)
    } catch {
      return undefined
    } finally {
      this.isCutting = false
    }
    if (data.isEmpty) return undefined
    const { internal, text } = data
    this.hasLeftPage = false
    this.keptCopy = { id: `${pageName}${++copyCount}`, internal, text: internal === undefined ? text : undefined }
    return data
  }

  /**
   * Copies through a command that triggers the page's own copy event. Pages without a secure connection have no other
   * way.
   */
  private copyByCommand(data: CopiedData): boolean {
    if (typeof document === 'undefined') return false
    this.handedOver = data
    document.execCommand('copy')
    const isServed = this.handedOver === undefined
    this.handedOver = undefined
    return isServed || copyThroughElement(withCarriedPayload(data.html ?? escapeHtml(data.text ?? ''), data.internal))
  }

  /** Pastes the content of the clipboard. Returns false if nothing was pasted. */
  buttonPaste(): Promise<boolean> {
    return this.client.pastes.follow(this.pasteByButton())
  }

  private async pasteByButton(): Promise<boolean> {
    this.client.prepareClipboardCommand()
    if (findNativeClipboard()) return this.buttonPasteNative()
    if (runOnDesktop(this.client, 'Paste')) return true
    if (isWithoutPage()) return false
    const selectAgain = this.client.holdSelection()
    const { hasLeftPage } = this
    const found = this.isKeptAlone ? undefined : await readFromBrowser()
    // The browser's question whether the page may read the clipboard takes the focus from the page.
    this.hasLeftPage = hasLeftPage
    if (found === 'refused' && (hasLeftPage || !this.keptCopy)) {
      this.client.reportError(c_oZylError.ID.PasteRefusedError)
      return false
    }
    const texts = found === 'refused' ? undefined : found
    if (texts && !texts.html && !texts.text) return false
    if (texts) return this.pasteTexts(texts, selectAgain)
    selectAgain()
    return this.pasteKept()
  }

  /** Called when the user leaves the page, for example for another program. */
  pageLeft(): void {
    this.hasLeftPage = true
  }

  /** Pastes through the app. */
  async buttonPasteNative(): Promise<boolean> {
    const clip = readNativeClip(findNativeClipboard()?.getClipboardData())
    if (!clip) return false
    if (clip.type === 'html') return this.pasteTexts({ html: clip.txt })
    return clip.txt === this.textOfKept ? this.pasteKept(clip.txt) : this.pasteTexts({ text: clip.txt })
  }

  private async pasteKept(text?: string): Promise<boolean> {
    const { keptCopy, client } = this
    if (keptCopy?.internal !== undefined) await client.pasteData(Internal, keptCopy.internal, undefined, text)
    else if (keptCopy?.text !== undefined) await client.pasteData(Text, keptCopy.text)
    return keptCopy !== undefined
  }

  /**
   * Pastes the HTML, or the text if there is none. HTML that can't be read is pasted as text, or refused if that would
   * take too long. `selectAgain` restores the selection in which the content is wanted.
   */
  async pasteTexts(
    { html, text }: { readonly html?: string; readonly text?: string },
    selectAgain = this.client.holdSelection(),
  ): Promise<boolean> {
    const code = html ? await import('../../clipboard/html/read-html') : undefined
    selectAgain()
    let plain = text
    if (html && code) {
      const { readHtmlOrRefuse, textWithoutTags } = code
      const parsedHtml = readHtmlOrRefuse(html)
      if (parsedHtml === 'tooLong' && !(text && this.client.takesLongText?.())) {
        this.client.reportError(c_oZylError.ID.PasteTooLongError)
        return false
      }
      if (typeof parsedHtml !== 'string') return this.pasteHtml(parsedHtml, text)
      plain ||= textWithoutTags(html)
    }
    if (!plain) return false
    await this.client.pasteData(Text, plain)
    return true
  }

  private async pasteHtml(element: HtmlNode, text: string | undefined): Promise<boolean> {
    const { keptCopy, client } = this
    const classes = classOfFirstElement(element).split(' ')
    const isKept = keptCopy?.internal !== undefined && classes.includes(keptCopyName(keptCopy.id))
    const carried = classes.findLast(name => /(?:doc|xsl|ppt|pdf)Data;/.test(name))
    const payload = isKept ? keptCopy.internal : carried && unpackPayload(carried)
    const plain = payload === undefined ? classes.map(unpackText).find(unpacked => unpacked !== undefined) : undefined
    if (plain !== undefined) {
      await client.pasteData(Text, plain)
      return true
    }
    // The content was too long for the clipboard, and only another page has kept it.
    const isLost = payload === undefined && classes.some(isKeptCopyName)
    const isEmpty = element.innerText.trim() === '' && !element.find('img')
    if (isLost && isEmpty) {
      client.reportError(c_oZylError.ID.PasteTooLongError)
      return false
    }
    if (payload === undefined) await client.pasteData(HtmlElement, element, undefined, text)
    else await client.pasteData(Internal, payload, isEmpty ? undefined : element, text)
    return true
  }

  // Events of the page

  /**
   * Writes the selected content to the clipboard of an event. Returns false if there is nothing that can be copied, so
   * that the browser handles the event.
   */
  copyIntoEvent(clipboard: DataTransfer, isCut: boolean): boolean {
    const data = this.handedOver ?? this.gather(isCut)
    this.handedOver = undefined
    if (!data) return false
    const { text, html, internal } = data
    if (text !== undefined) clipboard.setData('text/plain', text)
    if (html !== undefined) clipboard.setData('text/html', withCarriedPayload(html, internal))
    if (internal !== undefined) clipboard.setData(customType, customPrefix + internal)
    this.isKeptAlone = false
    if (isCut) this.client.completeCut()
    return true
  }

  async pasteFromEvent(clipboard: DataTransfer): Promise<void> {
    // The data of the event is gone after the first `await`.
    const [custom, html, text] = [customType, 'text/html', 'text/plain'].map(type => clipboard.getData(type))
    // The HTML comes first, because it also contains the payload, and editors of other kinds can read it.
    const { client } = this
    await client.pastes.follow(
      custom?.startsWith(customPrefix) && !html
        ? client.pasteData(Internal, custom.slice(customPrefix.length), undefined, text)
        : this.pasteTexts({ html: html ?? '', text: text ?? '' }),
    )
  }
}

const customType = 'text/x-custom'
const customPrefix = 'zyl_internalData2;'

/** Lets a desktop program around the page copy, cut or paste by itself. Returns false if there is none. */
function runOnDesktop(editor: object, command: 'Copy' | 'Cut' | 'Paste'): boolean {
  const run: unknown = Reflect.has(globalThis, 'ZylDesktopEditor') && Reflect.get(globalThis, 'zyl_desktop_copypaste')
  if (typeof run !== 'function') return false
  run(editor, command)
  return true
}

/** Whether the engine draws for a native program, without a page that has a clipboard. */
function isWithoutPage(): boolean {
  return Boolean(Reflect.get(globalThis, 'NATIVE_EDITOR_ENJINE'))
}
