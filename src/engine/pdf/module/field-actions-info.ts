/** Reads the actions that form fields run on events, such as scripts and jumps to a page (ISO 32000-1, 12.6). */
import {
  PDFArray,
  PDFBool,
  type PDFContext,
  type PDFDict,
  PDFName,
  PDFNumber,
  PDFRawStream,
  PDFRef,
  decodePDFRawStream,
} from '@cantoo/pdf-lib'
import { CPdfAction } from '../forms/field-props'
import { isDictionary, asName, asText } from './annotation-values'
import { openedPagesOf } from './opened-pages'
import { PdfActionType, PdfDestinationKind, PdfTriggerType } from './pdf-codes'
import type { PointRect } from './rendering-module'

const key = (name: string): PDFName => PDFName.of(name)

/**
 * Keys of the actions in a widget or field, with the events that trigger them. "A" is in the dictionary itself, the
 * others are in its "AA" dictionary.
 */
export const triggerKeys: Readonly<Record<'widget' | 'field', readonly (readonly [string, PdfTriggerType])[]>> = {
  widget: [
    ['A', PdfTriggerType.MouseUp],
    ['U', PdfTriggerType.MouseUp],
    ['D', PdfTriggerType.MouseDown],
    ['E', PdfTriggerType.MouseEnter],
    ['X', PdfTriggerType.MouseExit],
    ['Fo', PdfTriggerType.Focus],
    ['Bl', PdfTriggerType.Blur],
  ],
  field: [
    ['K', PdfTriggerType.Keystroke],
    ['V', PdfTriggerType.Validate],
    ['C', PdfTriggerType.Calculate],
    ['F', PdfTriggerType.Format],
  ],
}
/**
 * Limit for one chain, that is for one key of the table. Actions of unknown types count too, since
 * readChain counts the dictionaries it has visited and not the results.
 */
const mostActions = 100

/**
 * Gathers the chains of one level into a single list in the order of triggerKeys. In a widget both
 * "A" and "U" give MouseUp actions, so those of "A" come first. Without any actions the result is
 * undefined and not an empty list.
 */
export function readActions(
  dictionary: PDFDict,
  level: 'widget' | 'field',
  box: PointRect,
): readonly Readonly<CPdfAction>[] | undefined {
  const AA = dictionary.lookup(key('AA'))
  const actions = triggerKeys[level].flatMap(([name, trigger]) => {
    const holder = name === 'A' ? dictionary : AA
    return isDictionary(holder) ? readChain(holder.lookup(key(name)), trigger, box) : []
  })
  return actions.length > 0 ? actions : undefined
}

/** Reads an action and those that follow it. */
function readChain(first: unknown, trigger: PdfTriggerType, box: PointRect): readonly Readonly<CPdfAction>[] {
  const actions: Readonly<CPdfAction>[] = []
  // Holds the dictionaries already read, so a "Next" that leads back to an earlier action ends
  // there instead of looping. An action that is reached twice is read once.
  const passed = new Set<unknown>()
  const waiting = [first]
  while (waiting.length > 0 && passed.size < mostActions) {
    const next = waiting.shift()
    if (!isDictionary(next) || passed.has(next)) continue
    passed.add(next)
    const action = readAction(next, trigger, box)
    // An action of an unsupported type is left out, but the ones after it are still followed.
    if (action) actions.push(action)
    const Next = next.lookup(key('Next'))
    // Followers go to the front of the list, so each branch is finished before its sibling starts.
    // If A has "Next" [B, C] and B has "Next" D, the order is A, B, D, C. A missing "Next" adds
    // undefined, which the check at the top of the loop skips.
    if (Next instanceof PDFArray)
      waiting.unshift(...Array.from({ length: Next.size() }, (_, index) => Next.lookup(index)))
    else waiting.unshift(Next)
  }
  return actions
}

function readAction(dictionary: PDFDict, trigger: PdfTriggerType, box: PointRect): Readonly<CPdfAction> | undefined {
  const value = (name: string) => dictionary.lookup(key(name))
  switch (asName(value('S'))) {
    case 'JavaScript':
      return new CPdfAction({ trigger, kind: PdfActionType.Script, script: longTextOf(value('JS')) }).share()
    case 'ResetForm': {
      const flags = value('Flags')
      // The lowest bit of "Flags" turns the list around: the named fields are then the ones that
      // keep their values. Flags of 1 or 3 set it, 0 or 2 don't.
      const isExcluding = flags instanceof PDFNumber && (flags.asNumber() & 1) === 1
      const names = namesOf(value('Fields'))
      return new CPdfAction({
        trigger,
        kind: PdfActionType.ResetForm,
        names,
        isExcluding: isExcluding || undefined,
      }).share()
    }
    case 'URI':
      return new CPdfAction({ trigger, kind: PdfActionType.URI, address: asText(value('URI')) }).share()
    case 'Hide': {
      // Hiding is the default in PDF, so only an explicit false means that the fields are shown.
      const isShowing = value('H') === PDFBool.False || undefined
      return new CPdfAction({ trigger, kind: PdfActionType.Hide, names: namesOf(value('T')), isShowing }).share()
    }
    case 'Named':
      return new CPdfAction({ trigger, kind: PdfActionType.Named, name: asName(value('N')) }).share()
    case 'GoTo':
      return readGoTo(dictionary.context, value('D'), trigger, box)
    default:
      return undefined
  }
}

/** Returns the text of a string or a stream, which can hold long texts. Returns undefined for any other value. */
export function longTextOf(value: unknown): string | undefined {
  return value instanceof PDFRawStream ? decodeText(decodePDFRawStream(value).decode()) : asText(value)
}

/** Decodes text that begins with the byte order mark of UTF-16, or is in UTF-8 or Latin-1. */
function decodeText(bytes: Uint8Array): string {
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return new TextDecoder('utf-16be').decode(bytes)
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder('utf-16le').decode(bytes)
  // With "fatal", bytes that aren't valid UTF-8 throw an error instead of turning into replacement
  // characters, and the catch block then reads them as Latin-1. A lone byte 0xE9 fails here and
  // becomes "é" there.
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return new TextDecoder('latin1').decode(bytes)
  }
}

/** Returns the full names of fields that are listed by name or by reference, or undefined if there are none. */
function namesOf(value: unknown): readonly string[] | undefined {
  // A single entry is treated as a list of one. Entries that are neither text nor a dictionary are
  // dropped below.
  const entries =
    value instanceof PDFArray ? Array.from({ length: value.size() }, (_, index) => value.lookup(index)) : [value]
  const names = entries.flatMap(entry => asText(entry) ?? (isDictionary(entry) ? fullNameOf(entry) : []))
  return names.length > 0 ? names : undefined
}

/**
 * Climbs from a field through "Parent" and puts each name in front of those found so far: "city"
 * below "address" gives "address.city". Levels without "T", such as unnamed widgets, add nothing.
 * The set of passed levels stops a circle of parents.
 */
function fullNameOf(dictionary: PDFDict): string {
  const names: string[] = []
  const passed = new Set<PDFDict>()
  let field: unknown = dictionary
  while (isDictionary(field) && !passed.has(field)) {
    passed.add(field)
    const name = asText(field.lookup(key('T')))
    if (name !== undefined) names.unshift(name)
    field = field.lookup(key('Parent'))
  }
  return names.join('.')
}

/**
 * readGoTo uses the position of a name in this list as its code, so the keys of PdfDestinationKind
 * have to stand in the order of their codes.
 */
const destinationNames = Object.keys(PdfDestinationKind)

/**
 * Converts a destination array, [page, kind, numbers...], into an action whose coordinates count
 * from the left and top edge of the box, with y growing downwards. With left 10 and top 800, the
 * file's point (110, 700) becomes (100, 100). Destinations that aren't arrays give undefined.
 */
function readGoTo(
  context: PDFContext,
  destination: unknown,
  trigger: PdfTriggerType,
  { left: x, top: y }: PointRect,
): Readonly<CPdfAction> | undefined {
  const page = destination instanceof PDFArray ? destination.get(0) : undefined
  if (!(destination instanceof PDFArray) || !page) return undefined
  // A page is given by reference or directly by its index. A reference that isn't among the opened
  // pages gives -1, and the action is dropped.
  const index =
    page instanceof PDFRef ? openedPagesOf(context).indexOf(page) : page instanceof PDFNumber ? page.asNumber() : -1
  if (index < 0) return undefined
  // The numbers start at the third entry. An array with the page alone gives a length of -1, which
  // Array.from treats as 0. Entries that aren't numbers, such as null, stay undefined but keep
  // their place, so the later ones aren't shifted.
  const numbers = Array.from({ length: destination.size() - 2 }, (_, at) => {
    const value = destination.lookup(at + 2)
    return value instanceof PDFNumber ? value.asNumber() : undefined
  })
  const across = (value: number | undefined) => (value === undefined ? undefined : value - x)
  const down = (value: number | undefined) => (value === undefined ? undefined : y - value)
  const name = asName(destination.lookup(1)) ?? 'XYZ'
  // An unknown name has the index -1, which is raised to 0, the first kind.
  const kind = Math.max(destinationNames.indexOf(name), 0) as PdfDestinationKind
  const [first, second, third, fourth] = numbers
  const { XYZ, FitH, FitBH, FitV, FitBV, FitR } = PdfDestinationKind
  // The meaning of the numbers depends on the kind; FitR lists left, bottom, right, top. A zoom of
  // 0 means the same as null in PDF, to keep the current zoom, so both become undefined.
  const position =
    kind === XYZ
      ? { left: across(first), top: down(second), zoom: third || undefined }
      : kind === FitH || kind === FitBH
        ? { top: down(first) }
        : kind === FitV || kind === FitBV
          ? { left: across(first) }
          : kind === FitR
            ? { left: across(first), bottom: down(second), right: across(third), top: down(fourth) }
            : {}
  return new CPdfAction({ trigger, kind: PdfActionType.GoTo, page: index, destination: kind, ...position }).share()
}
