import { CHyperlinkContainer, getTooltipText } from '../containers/hyperlink-container'
import { parentsOf } from '../containers/item-rows'
import type { CFieldCharGroup } from '../fields/complex-field'
import { currentDocument } from '../fields/field-document'
import { complexFieldsAt } from '../fields/fields-at-cursor'
import { shownTextOf } from '../fields/field-editing'
import { FieldKind } from '../fields/instruction-rows'
import { cursorPlace, type TextPlace } from '../cursor/text-walk'
import { isFieldCharacter } from '../layout/field-state'
import type { CParagraph } from './paragraph'
import { runsOf } from './paragraph-content'
import { getText } from './paragraph-text'

/** Properties of a link, as the screens show and change them. */
export interface HyperlinkProps {
  readonly link: CHyperlinkContainer | CFieldCharGroup
  readonly text: string
  readonly address: string | undefined
  readonly anchor: string | undefined
  readonly tooltip: string | undefined
  /** Heading to which the anchor leads, if the anchor was made for a heading. */
  readonly heading: CParagraph | undefined
}

/** Receives the links at the cursor or in the selection, to show them. */
export interface HyperlinkScreens {
  onHyperlink(props: HyperlinkProps): void
}

/** Reports the links at the cursor or in the selection to the screens, both hyperlink containers and fields. */
export function updateInterfaceState(paragraph: CParagraph, screens: HyperlinkScreens): void {
  const places =
    paragraph.applyToAll || paragraph.selection.isUsed
      ? selectedPlaces(paragraph)
      : [cursorPlace(paragraph)].filter(place => place !== undefined)
  const links = new Set(places.flatMap(({ run }) => parentsOf(run)).filter(isHyperlink))
  for (const link of links) screens.onHyperlink(getHyperlinkProps(link))
  for (const field of complexFieldsAt(paragraph, ...places)) {
    if (field.instruction.kind === FieldKind.Hyperlink) screens.onHyperlink(getFieldLinkProps(field))
  }
}

const isHyperlink = (item: object): item is CHyperlinkContainer => item instanceof CHyperlinkContainer

/** Returns the last selected place of each run, without regard to field characters. */
function selectedPlaces(paragraph: CParagraph): readonly TextPlace[] {
  return [...runsOf(paragraph)].flatMap(run => {
    if (!paragraph.applyToAll && run.isSelectionEmpty()) return []
    const [start, end] = run.getSelectedRange(paragraph.applyToAll)
    const position = run.elements.slice(start, end).findLastIndex(element => !isFieldCharacter(element))
    return position < 0 ? [] : [{ run, position: start + position }]
  })
}

function getHyperlinkProps(link: CHyperlinkContainer): HyperlinkProps {
  const request = { text: '' as string | undefined }
  link.collectText(request)
  const { address, anchor } = link
  return { link, text: request.text ?? '', address, anchor, tooltip: getTooltipText(link), heading: headingOf(anchor) }
}

function getFieldLinkProps(field: CFieldCharGroup): HyperlinkProps {
  const { instruction } = field
  const anchor = instruction.argumentOf('l')
  const [address] = instruction.args
  return {
    link: field,
    text: shownTextOf(field),
    address,
    anchor,
    tooltip: instruction.argumentOf('o'),
    heading: headingOf(anchor),
  }
}

/** Returns the heading to which an anchor leads, or undefined if the anchor was not made from a heading's text. */
function headingOf(anchor: string | undefined): CParagraph | undefined {
  const { paragraph } = (anchor !== undefined && currentDocument?.bookmarks.find(anchor)?.start) || {}
  return paragraph && headingAnchor(paragraph) === anchor ? paragraph : undefined
}

/** Returns the name of the bookmark for links to a heading, made from the first ten characters of the heading. */
export function headingAnchor(heading: CParagraph): string {
  const text = getText(heading, {
    includeNumbering: false,
    paragraphSeparator: '',
    cellSeparator: '',
    rowSeparator: '',
  })
  const start = Array.from(text.replace(/^[ \t]+/, '')).slice(0, 10)
  return `_${start.join('').replace(/[ \t]/g, '_')}`
}
