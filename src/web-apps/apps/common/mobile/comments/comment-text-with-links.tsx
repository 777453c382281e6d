import type { ReactNode } from 'react'
import { openLink } from '../../../../../engine/common/base/links'
import { emailStrongRe, hostnameStrongRe, ipStrongRe } from '../utils/link-patterns'

export interface TextLink {
  readonly start: number
  readonly end: number
  readonly address: string
  readonly isMail?: boolean
}

/** Text length, in UTF-16 units, from which host names are not searched for if the text also contains a long word. */
const LONG_TEXT = 1000
const longWord = /\S{255}/
const endOfSentence = /[.,?+;:=!()]+$/

/** Returns the links in a text, in their order and without overlaps. */
export function findLinks(text: string): readonly TextLink[] {
  const links: TextLink[] = []
  const add = (pattern: RegExp, addressOf: (found: string) => string, isMail = false): void => {
    for (const { index: start, 0: match } of text.matchAll(pattern)) {
      const found = isMail ? match : match.replace(endOfSentence, '')
      const end = start + found.length
      if (links.some(link => link.start < end && start < link.end)) continue
      links.push({ start, end, address: addressOf(found), isMail })
    }
  }
  const webAddress = (found: string) => (/^(https?|ftp):\/\//i.test(found) ? found : `http://${found}`)
  add(ipStrongRe, webAddress)
  if (text.length < LONG_TEXT || !longWord.test(text)) add(hostnameStrongRe, webAddress)
  add(emailStrongRe, found => (/^mailto:/i.test(found) ? found : `mailto:${found}`), true)
  return links.sort((a, b) => a.start - b.start)
}

/** Text of a comment, in which web and mail addresses are links. */
export function CommentTextWithLinks({ text }: { readonly text: string }) {
  const parts: ReactNode[] = []
  let end = 0
  for (const { start, end: next, address, isMail } of findLinks(text)) {
    parts.push(text.slice(end, start))
    parts.push(
      <a
        key={start}
        href={address}
        {...(!isMail && { target: '_blank', rel: 'noreferrer', 'data-can-copy': 'true' })}
        onClick={event => {
          event.preventDefault()
          event.stopPropagation()
          openLink(address)
        }}
      >
        {text.slice(start, next)}
      </a>,
    )
    end = next
  }
  return (
    <p className="comment-text">
      {parts}
      {text.slice(end)}
    </p>
  )
}
