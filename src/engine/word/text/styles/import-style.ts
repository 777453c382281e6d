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
  given: InterfaceStyle,
  { followLink }: { readonly followLink: boolean },
): WordStyle {
  return importAs(styles, given.name, given, followLink)
}

function importAs(styles: CStyleCollection, name: string, given: InterfaceStyle, followLink: boolean): WordStyle {
  const style = styles.get(styles.findIdByName(name))
  return style ? updateStyle(styles, style, given, followLink) : createStyle(styles, name, given, followLink)
}

function createStyle(styles: CStyleCollection, name: string, given: InterfaceStyle, followLink: boolean): WordStyle {
  const style = new WordStyle(
    new CWordStyleProps({
      Name: name,
      BasedOn: idOf(styles, given.basedOn),
      Next: idOf(styles, given.next),
      Type: given.type,
      TextPr: given.TextPr,
      ParaPr: given.ParaPr,
      Custom: true,
      QFormat: given.type === StyleType.Paragraph || undefined,
    }),
  )
  styles.add(style)
  if (followLink && given.link) {
    const linkName = given.link.name
    importLink(styles, style, given.link, linkName && linkName !== name ? linkName : `${name} Char`)
  }
  return style
}

function updateStyle(
  styles: CStyleCollection,
  style: WordStyle,
  given: InterfaceStyle,
  followLink: boolean,
): WordStyle {
  let { TextPr, ParaPr } = given
  const isDefault = style.id === styles.props.Paragraph
  const basedOn = styles.get(idOf(styles, given.basedOn))
  styleFields.Type.set(style, given.type)
  if (isDefault || styles.chainOf(basedOn).has(style)) {
    // The default style has no base style, and a style can't be based on itself. The new formatting is merged into the
    // current one instead.
    if (isDefault) styleFields.BasedOn.set(style, undefined)
    TextPr = style.props.TextPr.copy().merge(TextPr)
    ParaPr = style.props.ParaPr.copy().merge(ParaPr)
  } else {
    styleFields.BasedOn.set(style, basedOn?.id)
  }
  const next = idOf(styles, given.next)
  if (next !== undefined && next !== style.id) styleFields.Next.set(style, next)

  const linked = styles.get(style.props.Link)
  if (followLink && given.link && linked) importLink(styles, style, given.link, linked.props.Name ?? '')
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
    const own = paragraph.pr.NumPr
    if (own && list && own.isEqual(list)) paragraph.setNumPr(null)
  }
}

function idOf(styles: CStyleCollection, name: string | undefined): string | undefined {
  return name === undefined ? undefined : styles.findIdByName(name)
}
