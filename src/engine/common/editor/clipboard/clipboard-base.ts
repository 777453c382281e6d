/** Copying, cutting and pasting of one editor: over the app, over the browser, or else within the page. */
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

const { Text, Html, Internal, Image, HtmlElement } = ClipboardDataType

/** What the clipboard asks of a command object. */
export interface ClipboardClient {
  /** The host may forbid it: then nothing leaves the document. */
  readonly isCopyingAllowed: boolean
  refuse(): void
  reportError(id: ErrorId): void
  /** Hundreds of thousands of lines can be pasted as text. */
  takesLongText?(): boolean
  /** Something is selected that can be copied. */
  canCopy(): boolean
  /** Gives the collector each of the kinds that the selection has. */
  fillCopyData(collector: CopyCollector, kinds: number): void
  /** Removes the selection, whose content was handed over. */
  completeCut(): void
  /** The first of the data, the element and the text that can be read is pasted. Ends when it stands in the document. */
  pasteData<Kind extends ClipboardDataType>(
    kind: Kind,
    data: ClipboardValues[Kind],
    element?: HtmlNode,
    text?: string,
  ): void | Promise<void>
  /** Takes over what is still being typed. */
  prepareClipboardCommand(): void
  /** To be called before a paste waits. What it answers selects the same again: a paste goes where it was asked for. */
  holdSelection(): () => void
}

interface KeptCopy {
  readonly id: string
  /** With its prefix; missing where text alone was copied. */
  readonly internal: string | undefined
  readonly text: string | undefined
}

let copyCount = 0
/** Pages have different names for their copies. */
const pageName = Math.random().toString(36).slice(2)

export class ClipboardBase {
  /** HTML that is pasted into the text of a cell brings its fonts. */
  keepsFontsInCells = false
  /** A cut gathers what is selected. */
  isCutting = false
  private readonly client: ClipboardClient
  /** What was copied last: other ways may have no room for it. */
  private kept: KeptCopy | undefined = undefined
  /** The phone had room for this alone: by it the kept copy is known. */
  private textOfKept: string | undefined = undefined
  /** Nobody else has the last copy. */
  private isKeptAlone = false
  /** What the page's own copy event, which the command brings, is to hand over. */
  private handedOver: CopiedData | undefined = undefined

  constructor(client: ClipboardClient) {
    this.client = client
  }

  /** The keys of this page go over the app; in browsers they come as events of the page. */
  get takesKeys(): boolean {
    return findNativeClipboard() !== undefined
  }

  buttonCopy(): Promise<boolean> {
    return this.copy(false)
  }

  /** What could not be handed over stays. */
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

  /** Over the app. */
  buttonCopyNative(isCut: boolean): boolean {
    const native = findNativeClipboard()
    const data = native && this.gather(isCut)
    if (!data) return false
    try {
      const { text, html } = fitForPhone(data, this.kept?.id ?? '')
      native.setClipboardData(html === '' ? 'text' : 'html', text, html)
      this.textOfKept = html === '' && data.internal !== undefined ? text : undefined
    } catch {
      return false
    }
    if (isCut) this.client.completeCut()
    return true
  }

  /** Over the browser. */
  async writeAsyncClipboard(isCut: boolean): Promise<boolean> {
    const data = this.gather(isCut)
    if (!data) return false
    // The page has it in any case. When the browser answers, something else may be selected.
    if (isCut) this.client.completeCut()
    this.isKeptAlone = true
    const { kept } = this
    const { text, html, internal, image } = data
    const carried = html === undefined && internal === undefined ? undefined : withCarriedPayload(html, internal)
    const isWritten = (await writeToBrowser({ text, html: carried, image })) || this.copyByCommand(data)
    if (kept === this.kept) this.isKeptAlone = !isWritten
    return isWritten
  }

  /** Undefined when there is nothing to copy, or it can't be read. */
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
    this.kept = { id: `${pageName}${++copyCount}`, internal, text: internal === undefined ? text : undefined }
    return data
  }

  /** Pages that are not served safely have no other way: the command brings the page's own event. */
  private copyByCommand(data: CopiedData): boolean {
    if (typeof document === 'undefined') return false
    this.handedOver = data
    document.execCommand('copy')
    const isServed = this.handedOver === undefined
    this.handedOver = undefined
    return isServed || copyThroughElement(withCarriedPayload(data.html ?? escapeHtml(data.text ?? ''), data.internal))
  }

  /** False when there was nothing to paste. */
  async buttonPaste(): Promise<boolean> {
    this.client.prepareClipboardCommand()
    if (findNativeClipboard()) return this.buttonPasteNative()
    if (runOnDesktop(this.client, 'Paste')) return true
    if (isWithoutPage()) return false
    const selectAgain = this.client.holdSelection()
    const found = this.isKeptAlone ? undefined : await readFromBrowser()
    if (found && !found.html && !found.text) return false
    selectAgain()
    if (found) return this.pasteTexts(found)
    return this.pasteKept()
  }

  /** Over the app. */
  async buttonPasteNative(): Promise<boolean> {
    const clip = readNativeClip(findNativeClipboard()?.getClipboardData())
    if (!clip) return false
    if (clip.type === 'html') return this.pasteTexts({ html: clip.txt })
    return clip.txt === this.textOfKept ? this.pasteKept(clip.txt) : this.pasteTexts({ text: clip.txt })
  }

  private async pasteKept(text?: string): Promise<boolean> {
    const { kept, client } = this
    if (kept?.internal !== undefined) await client.pasteData(Internal, kept.internal, undefined, text)
    else if (kept?.text !== undefined) await client.pasteData(Text, kept.text)
    return kept !== undefined
  }

  /** HTML goes before text. One that can't be read is pasted as text, or refused where that would take too long. */
  async pasteTexts({ html, text }: { readonly html?: string; readonly text?: string }): Promise<boolean> {
    let plain = text
    if (html) {
      const selectAgain = this.client.holdSelection()
      const { readHtmlOrRefuse, textWithoutTags } = await import('../../clipboard/html/read-html')
      selectAgain()
      const read = readHtmlOrRefuse(html)
      if (read === 'tooLong' && !(text && this.client.takesLongText?.())) {
        this.client.reportError(c_oZylError.ID.PasteTooLongError)
        return false
      }
      if (typeof read !== 'string') return this.pasteHtml(read, text)
      plain ||= textWithoutTags(html)
    }
    if (!plain) return false
    await this.client.pasteData(Text, plain)
    return true
  }

  private async pasteHtml(element: HtmlNode, text: string | undefined): Promise<boolean> {
    const { kept, client } = this
    const classes = classOfFirstElement(element).split(' ')
    const isKept = kept?.internal !== undefined && classes.includes(keptCopyName(kept.id))
    const carried = classes.findLast(name => /(?:doc|xsl|ppt|pdf)Data;/.test(name))
    const payload = isKept ? kept.internal : carried && unpackPayload(carried)
    const plain = payload === undefined ? classes.map(unpackText).find(unpacked => unpacked !== undefined) : undefined
    if (plain !== undefined) {
      await client.pasteData(Text, plain)
      return true
    }
    // Another page has kept what was too long for the way here.
    const isLost = payload === undefined && classes.some(isKeptCopyName)
    if (isLost && element.innerText.trim() === '' && !element.find('img')) {
      client.reportError(c_oZylError.ID.PasteTooLongError)
      return false
    }
    if (payload === undefined) await client.pasteData(HtmlElement, element, undefined, text)
    else await client.pasteData(Internal, payload, element, text)
    return true
  }

  // The events of the page

  /** Puts what is selected into the event's clipboard. False when there is nothing, and the event goes its usual way. */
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
    // The event's data are gone after the first wait.
    const [custom, html, text] = [customType, 'text/html', 'text/plain'].map(type => clipboard.getData(type))
    // Editors of other kinds read the HTML, in which the payload stands too.
    if (custom?.startsWith(customPrefix) && !html) {
      await this.client.pasteData(Internal, custom.slice(customPrefix.length), undefined, text)
    } else {
      await this.pasteTexts({ html: html ?? '', text: text ?? '' })
    }
  }
}

const customType = 'text/x-custom'
const customPrefix = 'zyl_internalData2;'

/** A desktop program around the page copies and pastes by itself. False when there is none. */
function runOnDesktop(editor: object, command: 'Copy' | 'Cut' | 'Paste'): boolean {
  const run: unknown = Reflect.has(globalThis, 'ZylDesktopEditor') && Reflect.get(globalThis, 'zyl_desktop_copypaste')
  if (typeof run !== 'function') return false
  run(editor, command)
  return true
}

/** The engine draws for a native program, which has no clipboard of a page. */
function isWithoutPage(): boolean {
  return Boolean(Reflect.get(globalThis, 'NATIVE_EDITOR_ENJINE'))
}
