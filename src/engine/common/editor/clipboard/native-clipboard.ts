/** Access to the phone's clipboard through the app. It takes two texts, plain and HTML, and returns one. */
import { lazy } from '../../base/lazy'
import { escapeHtml } from '../../clipboard/copy-html-element'
import type { CopiedData } from '../../clipboard/clipboard-kinds'
import { packedBits, packPayload, packText } from '../../clipboard/packed-payload'
import { PayloadPrefix } from '../../clipboard/payloads'

/** Clipboard functions that the app adds to the page. */
interface NativeClipboard {
  supportNativeClipboard(): boolean
  setClipboardData(type: 'html' | 'text', text: string, html: string): void
  /** Returns `NativeClip` as JSON text, or something else if there is nothing to paste. */
  getClipboardData(): unknown
}

interface NativeClip {
  readonly type: unknown
  readonly txt: string
}

/**
 * Returns the clipboard functions of the app. Undefined if the page doesn't run in the app, or if the app doesn't
 * support them.
 */
export function findNativeClipboard(): NativeClipboard | undefined {
  const extension: unknown = Reflect.get(globalThis, 'MirvaleExt')
  return isNativeClipboard(extension) && extension.supportNativeClipboard() ? extension : undefined
}

function isNativeClipboard(extension: unknown): extension is NativeClipboard {
  return typeof extension === 'object' && extension !== null && 'supportNativeClipboard' in extension
}

/** Largest number of characters that are copied. Phones accept about a megabyte, with two bytes for each character. */
export const longestClip = 400_000
/**
 * Largest number of bytes that the copied texts can have in UTF-8. Some phones keep them in this form, where a
 * character of packed data needs three bytes.
 */
const mostBytes = longestClip * 2

/** Whether the phone can take these texts. */
function fitsClip(text: string, html: string): boolean {
  if (text.length + html.length > longestClip) return false
  const encoder = new TextEncoder()
  return encoder.encode(text).length + encoder.encode(html).length <= mostBytes
}

/** Number of bytes that are enough for what is around a packed payload. */
const roomForNames = 1000
/**
 * Largest length of a payload that fits when it is packed, in characters, even if it can't be compressed. Payloads are
 * base64, which has 6 bits in each character.
 */
export const longestFittingPayload = Math.floor((((mostBytes - roomForNames) / 3) * packedBits) / 6)

/** Prefix of the names of copies that the page keeps. Such a name replaces a payload that is too long. */
const keptCopyPrefix = 'zylCopy;'

export function keptCopyName(id: string): string {
  return keptCopyPrefix + id
}

export function isKeptCopyName(name: string): boolean {
  return name.startsWith(keptCopyPrefix)
}

/** HTML that only carries a payload, for use if the copied HTML would be too long. */
const noContent = '<p></p>'

/** Returns the HTML with the payload in the class attribute of its first element. */
export function withCarriedPayload(html = noContent, payload: string | undefined): string {
  if (payload === undefined) return html
  return html.replace(/^<[a-z][a-z\d]*/, start => `${start} class="${escapeHtml(payload)}"`)
}

/**
 * Shortens the copied texts until the phone can take them. The payload is packed, or replaced by a shorter one or by
 * the name of the kept copy, first. Then the formatting, the pictures and finally all HTML are removed. Cells give up
 * the HTML before the payload, because their shown texts can have fewer digits, or dates without a year. If even the
 * plain text is too long, it is packed or left out. The page that has copied the content can still paste all of it, and
 * other pages get what fits in packed form.
 */
export function fitForPhone(
  {
    text = '',
    html = '',
    internal,
    shorterPayloads = [],
  }: Pick<CopiedData, 'text' | 'html' | 'internal'> & Partial<Pick<CopiedData, 'shorterPayloads'>>,
  copyId: string,
): { readonly text: string; readonly html: string } {
  const fits = (shownHtml: string): boolean => fitsClip(text, shownHtml)
  const hasPlace = html !== '' && fits('')
  const whole = hasPlace ? withCarriedPayload(html, internal) : ''
  if (hasPlace && fits(whole)) return { text, html: whole }

  const name = internal === undefined ? undefined : keptCopyName(copyId)
  const withName = (packed: string | undefined): string | undefined =>
    packed && [name, packed].filter(Boolean).join(' ')
  const packed = withName(internal && packPayload(internal))
  if (packed && text !== '' && internal?.startsWith(PayloadPrefix.xls)) {
    const shown = html === '' ? [noContent] : [html, withoutFormatting(html), noContent]
    const fitted = shown.map(each => withCarriedPayload(each, packed)).find(fits)
    if (fitted !== undefined) return { text, html: fitted }
  }
  const packedShorter = shorterPayloads.map(create =>
    lazy(() => {
      const shorter = create()
      return withName(shorter && packPayload(shorter))
    }),
  )
  for (const shorten of hasPlace ? [(all: string) => all, withoutFormatting, withoutPictures] : []) {
    const shown = shorten(html)
    for (const find of [() => packed, ...packedShorter, () => name]) {
      const payload = find()
      const fitted = withCarriedPayload(shown, payload)
      if ((payload || !name) && fits(fitted)) return { text, html: fitted }
    }
  }
  if (text !== '' && fits('')) return { text, html: '' }
  for (const find of [() => packed, ...packedShorter, () => withName(text && packText(text))]) {
    const payload = find()
    const carried = withCarriedPayload(noContent, payload)
    if (payload && fitsClip('', carried)) return { text: '', html: carried }
  }
  return { text: '', html: name === undefined ? '' : withCarriedPayload(noContent, name) }
}

/**
 * Removes inline styles, except those that represent content such as tabs, and `span` elements that have no attributes
 * left. Quotes in texts are escaped, so only attributes match.
 */
function withoutFormatting(html: string): string {
  return html.replace(/ style="(?!mso-)[^"]*"/g, '').replace(/<span>([^<]*)<\/span>/g, '$1')
}

function withoutPictures(html: string): string {
  return withoutFormatting(html).replace(/<img [^>]*>/g, '')
}

/** Parses the app's response. Returns undefined if there is nothing to paste. */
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

/**
 * Logs why nothing is pasted. Only the name of an error is logged, because its message would contain the pasted text.
 */
function report(reason: string, ...details: readonly string[]): undefined {
  console.log(`Button_Paste_Mirvale: ${reason}`, ...details)
}
