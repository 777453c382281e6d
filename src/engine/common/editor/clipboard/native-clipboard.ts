/** The clipboard of the phone, which the app reaches. Two texts go out, plain and HTML, and one comes back. */
import { escapeHtml } from '../../clipboard/copy-html-element'
import type { CopiedData } from '../../clipboard/clipboard-kinds'
import { packPayload, packText } from '../../clipboard/packed-payload'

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

/** Carries a payload where HTML would be too long. */
const noContent = '<p></p>'

/** HTML whose first element has the payload in its class attribute. */
export function withCarriedPayload(html = noContent, payload: string | undefined): string {
  if (payload === undefined) return html
  return html.replace(/^<[a-z][a-z\d]*/, start => `${start} class="${escapeHtml(payload)}"`)
}

/**
 * The texts as the phone can take them. First the payload is packed or makes place, then the formatting, the pictures, all HTML, and at
 * last the text itself: the page that has copied it finds it all the same, and other pages get what fits when it is packed.
 */
export function fitForPhone(
  { text = '', html = '', internal }: Pick<CopiedData, 'text' | 'html' | 'internal'>,
  copyId: string,
): { readonly text: string; readonly html: string } {
  const fits = (shownHtml: string): boolean => text.length + shownHtml.length <= longestClip
  const hasPlace = html !== '' && text.length <= longestClip
  const whole = hasPlace ? withCarriedPayload(html, internal) : ''
  if (hasPlace && fits(whole)) return { text, html: whole }

  const name = internal === undefined ? undefined : keptCopyName(copyId)
  const withName = (packed: string | undefined): string | undefined =>
    packed && [name, packed].filter(Boolean).join(' ')
  const packed = withName(internal && packPayload(internal))
  for (const shorten of hasPlace ? [(all: string) => all, withoutFormatting, withoutPictures] : []) {
    const shown = shorten(html)
    for (const payload of packed ? [packed, name] : [name]) {
      const fitted = withCarriedPayload(shown, payload)
      if (fits(fitted)) return { text, html: fitted }
    }
  }
  if (text !== '' && text.length <= longestClip) return { text, html: '' }
  for (const payload of [packed, withName(packText(text))]) {
    const carried = withCarriedPayload(noContent, payload)
    if (payload && carried.length <= longestClip) return { text: '', html: carried }
  }
  return { text: '', html: name === undefined ? '' : withCarriedPayload(noContent, name) }
}

/** Tabs and their like are content. Quotes in texts are escaped. */
function withoutFormatting(html: string): string {
  return html.replace(/ style="(?!mso-)[^"]*"/g, '').replace(/<span>([^<]*)<\/span>/g, '$1')
}

function withoutPictures(html: string): string {
  return withoutFormatting(html).replace(/<img [^>]*>/g, '')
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
