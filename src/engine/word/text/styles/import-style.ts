import type { InterfaceStyle } from './interface-style'
import { linkStyles, styleFields } from './style-changes'
import type { CStyleCollection } from './style-collection'
import { CWordStyleProps, StyleType } from './style-props'
import { WordStyle } from './word-style'

/**
 * Adds a style from the user interface to the collection, or replaces the style with the same name. With `followLink`,
 * its linked style is imported too.
 */
export function importStyle(
  styles: CStyleCollection,
  interfaceStyle: InterfaceStyle,
  { followLink }: { readonly followLink: boolean },
): WordStyle {
  return importAs(styles, interfaceStyle.name, interfaceStyle, followLink)
}

function importAs(
  styles: CStyleCollection,
  name: string,
  interfaceStyle: InterfaceStyle,
  followLink: boolean,
): WordStyle {
  const style = styles.get(styles.findIdByName(name))
  return style
    ? updateStyle(styles, style, interfaceStyle, followLink)
    : createStyle(styles, name, interfaceStyle, followLink)
}

function createStyle(
  styles: CStyleCollection,
  name: string,
  interfaceStyle: InterfaceStyle,
  followLink: boolean,
): WordStyle {
  const style = new WordStyle(
    new CWordStyleProps({
      Name: name,
      BasedOn: idOf(styles, interfaceStyle.basedOn),
      Next: idOf(styles, interfaceStyle.next),
      Type: interfaceStyle.type,
      TextPr: interfaceStyle.TextPr,
      ParaPr: interfaceStyle.ParaPr,
      Custom: true,
      QFormat: interfaceStyle.type === StyleType.Paragraph || undefined,
    }),
  )
  styles.add(style)
  if (followLink && interfaceStyle.link) {
    const linkName = interfaceStyle.link.name
    importLink(styles, style, interfaceStyle.link, linkName && linkName !== name ? linkName : `${name} Char`)
  }
  return style
}

function updateStyle(
  styles: CStyleCollection,
  style: WordStyle,
  interfaceStyle: InterfaceStyle,
  followLink: boolean,
): WordStyle {
  let { TextPr, ParaPr } = interfaceStyle
  const isDefault = style.id === styles.props.Paragraph
  const basedOn = styles.get(idOf(styles, interfaceStyle.basedOn))
  styleFields.Type.set(style, interfaceStyle.type)
  if (isDefault || styles.chainOf(basedOn).has(style)) {
    // The default style has no base style, and a style can't be based on itself. The new formatting is merged into the
    // current one instead.
    if (isDefault) styleFields.BasedOn.set(style, undefined)
    TextPr = style.props.TextPr.copy().merge(TextPr)
    ParaPr = style.props.ParaPr.copy().merge(ParaPr)
  } else {
    styleFields.BasedOn.set(style, basedOn?.id)
  }
  const next = idOf(styles, interfaceStyle.next)
  if (next !== undefined && next !== style.id) styleFields.Next.set(style, next)

  const linked = styles.get(style.props.Link)
  if (followLink && interfaceStyle.link && linked)
    importLink(styles, style, interfaceStyle.link, linked.props.Name ?? '')
  styleFields.TextPr.set(style, TextPr)
  styleFields.ParaPr.set(style, ParaPr)
  releaseParagraphs(styles, style)
  return style
}

function importLink(styles: CStyleCollection, style: WordStyle, link: InterfaceStyle, name: string): void {
  linkStyles(style, importAs(styles, name, link, false))
}

/** Removes the list from paragraphs that name the same list as their style, because the style provides it now. */
function releaseParagraphs(styles: CStyleCollection, style: WordStyle): void {
  const { NumPr: list } = style.props.ParaPr
  for (const paragraph of styles.findParagraphs(new Set([style.id]))) {
    const ownList = paragraph.pr.NumPr
    if (ownList && list && ownList.isEqual(list)) paragraph.setNumPr(null)
  }
}

function idOf(styles: CStyleCollection, name: string | undefined): string | undefined {
  return name === undefined ? undefined : styles.findIdByName(name)
}
