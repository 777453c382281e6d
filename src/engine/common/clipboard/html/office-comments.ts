/** Reads the comments that office programs write: marks around the text, and a list of the comments at the end. */
import { DocCommentData } from '../../../word/text/marks/doc-comment'
import { CommentNode, TextNode, type HtmlNode } from './html-node'
import type { StyleCascade } from './style-cascade'

/** Returns the comments by the name in their marks, such as "AB_1". */
export function readOfficeComments(root: HtmlNode, styles: StyleCascade): ReadonlyMap<string, DocCommentData> {
  const found = new Map<string, DocCommentData>()
  const texts: string[] = []
  for (const node of root.all()) {
    if (!node.isElement) continue
    const name = styles.get(node, 'mso-comment-reference')
    if (name !== undefined && !found.has(name)) {
      const [initials] = name.split('_')
      const time = readCommentTime(styles.get(node, 'mso-comment-date'))
      found.set(
        name,
        new DocCommentData({ UserName: initials, Initials: initials, ...(time && { Time: time, UtcTime: time }) }),
      )
    }
    if (styles.get(node, 'mso-element') === 'comment') texts.push(getTextWithoutAnnotations(node).trim())
  }
  // The marks and the list of comments have the same order.
  let i = 0
  for (const data of found.values()) data.Text = texts[i++] ?? ''
  return found
}

/** Converts a time such as "20240102T0304", read as UTC, to milliseconds since 1970. */
function readCommentTime(value: string | undefined): string | undefined {
  const [, year, month, day, hour, minute] = /^(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)/.exec(value ?? '') ?? []
  if (year === undefined) return undefined
  return String(Date.UTC(Number(year), Number(month) - 1, Number(day), Number(hour), Number(minute)))
}

function getTextWithoutAnnotations(node: HtmlNode): string {
  let text = ''
  let isAnnotation = false
  for (const part of node.all()) {
    if (part.name === CommentNode) {
      if (part.text === '[if !supportAnnotations]') isAnnotation = true
      else if (part.text === '[endif]') isAnnotation = false
    } else if (part.name === TextNode && !isAnnotation && !isCommentMark(part)) {
      text += part.text.replace(/[\r\n\t]/g, '')
    }
  }
  return text
}

const isCommentMark = ({ text, parent }: HtmlNode): boolean =>
  text === '\u00a0' && parent?.attribute('style') === 'mso-special-character:comment'
