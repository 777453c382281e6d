/** Moves form fields from one file to another. */
import { PDFArray, PDFDict, type PDFDocument, PDFName, type PDFObject, PDFRef, PDFString } from '@cantoo/pdf-lib'
import { fileText, isDictionary, asName, asText } from './annotation-values'
import { addMissingFonts } from './box-pictures'
import { fontOf, fontsOfForm, standardFontOf } from './default-appearance'
import { formOf } from './file-form'
import { levelsOf } from './forms-info'
import type { ObjectCopier } from './object-copier'
import { standardFamily } from './standard-fonts'

const key = (name: string): PDFName => PDFName.of(name)

/** Entries that widgets inherit from the fields above them. */
const inherited = ['FT', 'Ff', 'V', 'DV', 'DA', 'Q', 'MaxLen', 'Opt', 'I', 'TI'] as const
/** Keys of the actions that belong to a field, not to one of its widgets. */
const fieldActions = ['K', 'F', 'V', 'C'] as const

/** Turns each widget in the file into an independent field that contains everything it inherited. */
export function detachFields(raw: PDFDocument): void {
  const { context, catalog } = raw
  const known = catalog.lookup(key('AcroForm'))
  const form = isDictionary(known) ? known : context.obj({})
  const order = refsIn(form, 'CO').map(({ objectNumber }) => objectNumber)
  const hasOldPictures = String(form.lookup(key('NeedAppearances'))) === 'true'
  const fields = raw
    .getPages()
    .flatMap(({ node }) => refsIn(node, 'Annots'))
    .flatMap(ref => {
      const widget = context.lookup(ref)
      if (!isDictionary(widget) || asName(widget.lookup(key('Subtype'))) !== 'Widget') return []
      const levels = levelsOf(widget, ref.objectNumber)
      const orderIndex = levels.map(({ objectNumber }) => order.indexOf(objectNumber)).find(index => index >= 0)
      detachWidget(
        widget,
        levels.map(({ dictionary }) => dictionary),
        form,
      )
      const type = asName(widget.lookup(key('FT')))
      if (type === 'Btn') addMissingFonts(widget, name => fontInForm(form, name))
      // The other form doesn't say that pictures may be old. Icons and signatures can't be drawn from values.
      else if (hasOldPictures && (type === 'Tx' || type === 'Ch')) widget.delete(key('AP'))
      return { ref, orderIndex }
    })
  const calculated = fields
    .filter(({ orderIndex }) => orderIndex !== undefined)
    .toSorted((a, b) => a.orderIndex! - b.orderIndex!)
  const newForm: PDFDict = context.obj({ Fields: fields.map(({ ref }) => ref), CO: calculated.map(({ ref }) => ref) })
  const resources = form.get(key('DR'))
  if (resources) newForm.set(key('DR'), resources)
  catalog.set(key('AcroForm'), context.register(newForm))
}

/**
 * Returns the font with this name in the form. If there is none, returns the standard font that usually has the name, or
 * else the font of the usual ticks.
 */
function fontInForm(form: PDFDict, name: PDFName): PDFObject {
  const fonts = fontsOfForm(form)
  const known = fonts.get(name)
  if (known && isDictionary(fonts.lookup(name))) return known
  const usual = name.decodeText()
  const BaseFont = standardFamily(usual) === undefined ? 'ZapfDingbats' : standardFontOf(fontOf(usual)).BaseFont
  return form.context.obj({ Type: 'Font', Subtype: 'Type1', BaseFont })
}

/** Makes one widget independent. `levels` are the dictionaries of the widget and of the fields above it. */
function detachWidget(widget: PDFDict, levels: readonly PDFDict[], form: PDFDict): void {
  for (const row of inherited) {
    const holders = row === 'DA' || row === 'Q' ? [...levels, form] : levels
    const value = holders.find(holder => holder.has(key(row)))?.get(key(row))
    if (value) widget.set(key(row), value)
  }
  const actions: PDFDict = widget.context.obj({})
  for (const [index, level] of levels.entries()) {
    const known = level.lookup(key('AA'))
    for (const [name, action] of isDictionary(known) ? known.entries() : []) {
      const matches = index === 0 || fieldActions.some(row => key(row) === name)
      if (matches && !actions.has(name)) actions.set(name, action)
    }
  }
  if (actions.keys().length > 0) widget.set(key('AA'), actions)
  const names = levels.flatMap(level => asText(level.lookup(key('T'))) ?? [])
  widget.set(key('T'), fileText(names.toReversed().join('.')))
  widget.delete(key('Parent'))
}

function refsIn(holder: PDFDict, name: string): readonly PDFRef[] {
  const list = holder.lookup(key(name))
  return list instanceof PDFArray ? list.asArray().filter(entry => entry instanceof PDFRef) : []
}

/**
 * Adds the detached fields of the file `added` to the form of `raw`, with their fonts. `copier` must have copied the
 * pages already.
 */
export function joinForm(raw: PDFDocument, added: PDFDocument, copier: ObjectCopier): void {
  const from = added.catalog.lookup(key('AcroForm'))
  if (!isDictionary(from) || refsIn(from, 'Fields').length === 0) return
  const form = formOf(raw)
  for (const name of ['Fields', 'CO']) {
    const refs = refsIn(from, name).map(ref => copier.copy(ref))
    if (refs.length > 0) form.set(key(name), raw.context.obj([...refsIn(form, name), ...refs]))
  }
  const fontName = fontAdder(fontsOfForm(form), fontsOfForm(from), copier)
  for (const ref of refsIn(from, 'Fields')) {
    const field = raw.context.lookup(copier.copy(ref), PDFDict)
    const look = asText(field.lookup(key('DA')))
    const renamed = look?.replace(fontInLook, (_font, name: string) => `/${fontName(name)}`)
    if (renamed !== undefined && renamed !== look) field.set(key('DA'), PDFString.of(renamed))
  }
}

/** Matches a font name in a default appearance string: "/Helv" in "/Helv 12 Tf". */
const fontInLook = /\/([^\s/]+)(?=\s+[-+\d.]+\s+Tf\b)/g

/**
 * Returns a function that copies a font from `others` to `fonts` and returns its new name. The name changes if a
 * different font already has it.
 */
function fontAdder(fonts: PDFDict, others: PDFDict, copier: ObjectCopier): (name: string) => string {
  const names = new Map<string, string>()
  const addFont = (name: string): string => {
    const font = others.lookup(key(name))
    if (!isDictionary(font)) return name
    let free = name
    for (let number = 1; fonts.has(key(free)); number++) {
      if (isSameFont(fonts.lookup(key(free)), font)) return free
      free = `${name}_${number}`
    }
    const ref = others.get(key(name))
    fonts.set(key(free), copier.copy(ref instanceof PDFRef ? ref : others.context.register(font)))
    return free
  }
  return name => {
    const known = names.get(name) ?? addFont(name)
    names.set(name, known)
    return known
  }
}

const isSameFont = (one: unknown, other: PDFDict): boolean =>
  isDictionary(one) &&
  ['BaseFont', 'Subtype', 'Encoding'].every(name => String(one.lookup(key(name))) === String(other.lookup(key(name))))
