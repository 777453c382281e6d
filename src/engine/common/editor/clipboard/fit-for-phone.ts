import type { CopiedData } from '../../clipboard/clipboard-kinds'
import { packPayload, packText } from '../../clipboard/packed-payload'
import { keptCopyName, longestClip, withCarriedPayload } from './native-clipboard'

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
    const carried = withCarriedPayload(undefined, payload)
    if (payload && carried.length <= longestClip) return { text: '', html: carried }
  }
  return { text: '', html: name === undefined ? '' : withCarriedPayload(undefined, name) }
}

/** Tabs and their like are content. Quotes in texts are escaped. */
function withoutFormatting(html: string): string {
  return html.replace(/ style="(?!mso-)[^"]*"/g, '').replace(/<span>([^<]*)<\/span>/g, '$1')
}

function withoutPictures(html: string): string {
  return withoutFormatting(html).replace(/<img [^>]*>/g, '')
}
