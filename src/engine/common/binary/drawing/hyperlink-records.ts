import { fileAction, slideAddress, slideIndexIn } from '../../base/links'
import { attributeBlock } from '../../base/records/forms'
import { converted, string, type Kind } from '../../base/records/records'
import { CHyperlinkSpec } from '../../drawing/format/hyperlink'
import { slideActions } from '../../../word/text/containers/hyperlink-container'
import { oneAttribute } from './kind-records'

const fileMark = '?file='
const slideAction = 'ppaction://hlinksldjump'

/** Returns the link with its whole target in `id`, or undefined if it has no target or an unsupported one. */
function fromStored(stored: CHyperlinkSpec): CHyperlinkSpec | undefined {
  const id = targetOf(stored.id, stored.action ?? '')
  if (id === undefined) return undefined
  const link = stored.copy()
  link.id = id
  link.action = undefined
  return link
}

function targetOf(id: string | undefined, action: string): string | undefined {
  if (action === '') return id
  if (slideActions.has(action)) return action
  if (action === slideAction) {
    if (!id?.startsWith('slide')) return undefined
    // Files number slides from 1.
    const number = Number(/^slide(\d+)\.xml$/.exec(id)?.[1] ?? 1)
    return `${slideAddress}${number - 1}`
  }
  return action === fileAction ? `${action}${fileMark}${id ?? ''}` : undefined
}

function toStored(link: CHyperlinkSpec): CHyperlinkSpec {
  const { id = '' } = link
  const stored = link.copy()
  if (slideActions.has(id)) Object.assign(stored, { id: '', action: id })
  else if (id.startsWith(fileAction)) {
    const [action, file = ''] = splitAt(id, fileMark)
    Object.assign(stored, { id: file, action })
  } else if (id.startsWith(slideAddress)) {
    Object.assign(stored, { id: `slide${(slideIndexIn(id) ?? 0) + 1}.xml`, action: slideAction })
  }
  return stored
}

/** Splits `text` at the first `mark`, because file names can contain further ones. */
function splitAt(text: string, mark: string): readonly [string, string?] {
  const index = text.indexOf(mark)
  return index < 0 ? [text] : [text.slice(0, index), text.slice(index + mark.length)]
}

const storedLink = attributeBlock(
  CHyperlinkSpec,
  { id: 0, invalidUrl: 1, action: 2, tgtFrame: 3, tooltip: 4, history: 5, highlightClick: 6, endSnd: 7 },
  { snd: [0, oneAttribute(string)] },
)

/** File format of the link of a drawing. Links with an unsupported target have no effect, but are saved again. */
export const drawingLink: Kind<CHyperlinkSpec> = converted(storedLink, toStored, fromStored).orUnread

/**
 * File format of a link in text. Other programs write all attributes of a link, but only read the three that are
 * written here. Links with an unsupported target have no effect, but are saved again.
 */
export const textLink: Kind<CHyperlinkSpec> = converted(
  storedLink,
  link => {
    const { id, action, tooltip } = toStored(link)
    return new CHyperlinkSpec({ id, action, tooltip })
  },
  fromStored,
).orUnread
