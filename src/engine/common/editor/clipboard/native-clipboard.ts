/** The clipboard of the phone, which the app reaches. Two texts go out, plain and HTML, and one comes back. */
import { escapeHtml } from '../../clipboard/copy-html-element'

/** What the app's frame extension offers. */
interface NativeClipboard {
  supportNativeClipboard(): boolean
  setClipboardData(type: 'html' | 'text', text: string, html: string): void
  /** JSON text of `NativeClip`, or something else when there is nothing to paste. */
  getClipboardData(): unknown
}

interface NativeClip {
  readonly type: unknown
  readonly txt: string
}

/** Undefined in pages without an app. */
export function findNativeClipboard(): NativeClipboard | undefined {
  const extension: unknown = Reflect.get(globalThis, 'MirvaleExt')
  return isNativeClipboard(extension) && extension.supportNativeClipboard() ? extension : undefined
}

function isNativeClipboard(extension: unknown): extension is NativeClipboard {
  return typeof extension === 'object' && extension !== null && 'supportNativeClipboard' in extension
}

/** Phones pass on about a megabyte, at two bytes a character. */
export const longestClip = 400_000

/** In the place of a payload that is too long stands the name of the copy that the page keeps. */
const keptCopyPrefix = 'zylCopy;'

export function keptCopyName(id: string): string {
  return keptCopyPrefix + id
}

export function isKeptCopyName(name: string): boolean {
  return name.startsWith(keptCopyPrefix)
}

/** HTML whose first element has the payload in its class attribute; without any HTML, that is an empty paragraph. */
export function withCarriedPayload(html = '<p></p>', payload: string | undefined): string {
  if (payload === undefined) return html
  return html.replace(/^<[a-z][a-z\d]*/, start => `${start} class="${escapeHtml(payload)}"`)
}

/** What the app has answered; undefined when there is nothing to paste. */
export function readNativeClip(raw: unknown): NativeClip | undefined {
  if (raw === undefined || raw === null || raw === '') return report('raw is null')
  if (raw === true || raw === false || raw === 'false') return report('raw is false')
  let clip: unknown
  try {
    clip = JSON.parse(String(raw))
  } catch (cause) {
    return report('err', cause instanceof Error ? cause.name : '')
  }
  if (
    typeof clip !== 'object' ||
    clip === null ||
    !('txt' in clip) ||
    typeof clip.txt !== 'string' ||
    clip.txt === ''
  ) {
    return report('clip is null or txt is null')
  }
  return { type: 'type' in clip ? clip.type : undefined, txt: clip.txt }
}

/** What is pasted never stands in a log, so an error is told by its name alone: its message would quote the text. */
function report(reason: string, ...details: readonly string[]): undefined {
  console.log(`Button_Paste_Mirvale: ${reason}`, ...details)
}
