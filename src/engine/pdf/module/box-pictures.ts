/** Pictures of check boxes and radio buttons. A file can have one for each state. */
import { arrayAsString, decodePDFRawStream, type PDFDict, PDFName, type PDFObject, PDFRawStream } from '@cantoo/pdf-lib'
import { isDictionary } from './annotation-values'

const key = (name: string): PDFName => PDFName.of(name)

function picturesOf(widget: PDFDict): PDFDict | undefined {
  const AP = widget.lookup(key('AP'))
  const N = isDictionary(AP) ? AP.lookup(key('N')) : undefined
  return isDictionary(N) ? N : undefined
}

/**
 * Returns the names of the appearances that a check box or radio button can have. An appearance without a name is left
 * out, because many programs, and the rendering module, never show it.
 */
export function statesOf(widget: PDFDict): readonly string[] {
  const names = picturesOf(widget)?.keys() ?? []
  return names.map(name => name.decodeText()).filter(name => name !== '')
}

/** Whether the file has a picture of the checked box. */
export function hasCheckedPicture(widget: PDFDict): boolean {
  const pictures = picturesOf(widget)
  const names = pictures?.keys().filter(name => name !== key('Off') && name !== key('')) ?? []
  return names.some(name => pictures?.lookup(name) instanceof PDFRawStream)
}

/** Matches a font name in a content stream: "ZaDb" in "/ZaDb 12 Tf". */
const fontInContent = /\/([^\s\0()<>[\]{}/%]+)\s+[-+\d.]+\s+Tf\b/g

/** Returns the names of the fonts that a picture uses without containing them. */
function missingFontsIn(picture: PDFRawStream): readonly PDFName[] {
  const resources = picture.dict.lookup(key('Resources'))
  const fonts = isDictionary(resources) ? resources.lookup(key('Font')) : undefined
  try {
    const content = arrayAsString(decodePDFRawStream(picture).decode())
    const names = Array.from(content.matchAll(fontInContent), ([, name = '']) => key(name))
    return names.filter(name => !(isDictionary(fonts) && isDictionary(fonts.lookup(name))))
  } catch {
    return []
  }
}

const streamsOf = (widget: PDFDict): readonly PDFRawStream[] => {
  const pictures = picturesOf(widget)
  return (pictures?.keys() ?? []).flatMap(name => {
    const picture = pictures!.lookup(name)
    return picture instanceof PDFRawStream ? picture : []
  })
}

/**
 * Whether a picture of the box uses a font that it doesn't contain. Programs then show a letter instead of the mark.
 */
export const lacksFont = (widget: PDFDict): boolean =>
  streamsOf(widget).some(picture => missingFontsIn(picture).length > 0)

/** Adds fonts to the pictures of a box that use them without containing them. `findFont` returns a font by its name. */
export function addMissingFonts(widget: PDFDict, findFont: (name: PDFName) => PDFObject): void {
  const { context } = widget
  const dictionaryIn = (holder: PDFDict, name: string): PDFDict => {
    const known = holder.lookup(key(name))
    if (isDictionary(known)) return known
    const added = context.obj({})
    holder.set(key(name), added)
    return added
  }
  for (const picture of streamsOf(widget)) {
    for (const name of missingFontsIn(picture)) {
      const fonts = dictionaryIn(dictionaryIn(picture.dict, 'Resources'), 'Font')
      fonts.set(name, findFont(name))
    }
  }
}
