/*
 * Turns the actions of a field or widget back into PDF dictionaries, as the counterpart of
 * readActions. Both use triggerKeys, so they agree on which key belongs to which trigger.
 * writeActions picks the actions of each trigger, chainOf links them, and entriesOf supplies the
 * entries of each one, with destinationOf for jumps to a page. The given dictionary is changed in
 * place.
 */
import { PDFBool, type PDFDict, PDFName, PDFNull, PDFNumber, type PDFObject, PDFString } from '@cantoo/pdf-lib'
import type { CPdfAction } from '../forms/field-props'
import { fileText, isDictionary } from './annotation-values'
import { triggerKeys } from './field-actions-info'
import { openedPagesOf } from './opened-pages'
import { PdfActionType, PdfDestinationKind } from './pdf-codes'
import type { PointRect } from './rendering-module'

const key = (name: string): PDFName => PDFName.of(name)

/** Replaces the actions in the dictionary of a field or widget. */
export function writeActions(
  dictionary: PDFDict,
  level: 'widget' | 'field',
  actions: readonly Readonly<CPdfAction>[],
  box: PointRect,
): void {
  const { context } = dictionary
  const known = dictionary.lookup(key('AA'))
  // An existing "AA" is reused, so keys outside the table of this level survive. This matters when
  // one dictionary is both field and widget and is written once for each level.
  const further = isDictionary(known) ? known : context.obj({})
  for (const [name, trigger] of triggerKeys[level]) {
    const holder = name === 'A' ? dictionary : further
    // "A" and "U" share the MouseUp trigger. All such actions go into "A" and "U" is deleted,
    // otherwise they would be in the file twice and run twice.
    const chain =
      name === 'U'
        ? undefined
        : chainOf(
            context,
            actions.filter(action => action.trigger === trigger),
            box,
          )
    if (chain) holder.set(key(name), chain)
    else holder.delete(key(name))
  }
  if (further.keys().length === 0) dictionary.delete(key('AA'))
  else if (further !== known) dictionary.set(key('AA'), further)
}

type Context = PDFDict['context']

/** Links the actions into a chain in which each refers to the next, and returns the first. */
function chainOf(context: Context, actions: readonly Readonly<CPdfAction>[], box: PointRect): PDFDict | undefined {
  // Works from the last action to the first, because each dictionary needs its finished follower
  // for "Next". For [a, b], b is written without "Next", then a with "Next" b, and a is returned.
  // An empty list gives undefined, which makes writeActions delete the key.
  return actions.reduceRight<PDFDict | undefined>((next, action) => {
    const written = context.obj({})
    for (const [name, value] of Object.entries(entriesOf(context, action, box)))
      if (value) written.set(key(name), value)
    if (next) written.set(key('Next'), next)
    return written
  }, undefined)
}

function entriesOf(
  context: Context,
  action: Readonly<CPdfAction>,
  box: PointRect,
): Readonly<Record<string, PDFObject | undefined>> {
  const { kind, script = '', names, isExcluding, isShowing, address = '', name = '' } = action
  const list = names && context.obj(names.map(text => fileText(text)))
  switch (kind) {
    case PdfActionType.ResetForm:
      return { S: key('ResetForm'), Fields: list, Flags: isExcluding ? PDFNumber.of(1) : undefined }
    case PdfActionType.URI:
      return { S: key('URI'), URI: PDFString.of(address) }
    case PdfActionType.Hide:
      return { S: key('Hide'), T: list, H: isShowing ? PDFBool.False : undefined }
    case PdfActionType.Named:
      return { S: key('Named'), N: key(name) }
    case PdfActionType.GoTo:
      return { S: key('GoTo'), D: destinationOf(context, action, box) }
    default:
      return { S: key('JavaScript'), JS: fileText(script) }
  }
}

/**
 * Undoes the conversion of readGoTo: with left 10 and top 800, the point (100, 100) becomes (110,
 * 700) in the file again.
 */
function destinationOf(context: Context, action: Readonly<CPdfAction>, { left: x, top: y }: PointRect): PDFObject {
  const { page = 0, destination = PdfDestinationKind.XYZ, left, top, right, bottom, zoom } = action
  const { XYZ, FitH, FitBH, FitV, FitBV, FitR } = PdfDestinationKind
  // Missing numbers are written as null and not left out, because the entries are told apart by
  // their position alone.
  const number = (value: number | undefined) => (value === undefined ? PDFNull : PDFNumber.of(value))
  const across = (value: number | undefined) => number(value === undefined ? undefined : value + x)
  const up = (value: number | undefined) => number(value === undefined ? undefined : y - value)
  const name = Object.entries(PdfDestinationKind).find(([, code]) => code === destination)?.[0] ?? 'XYZ'
  // The order and count of the numbers must match what readGoTo expects for the same kind.
  const position =
    destination === XYZ
      ? [across(left), up(top), number(zoom)]
      : destination === FitH || destination === FitBH
        ? [up(top)]
        : destination === FitV || destination === FitBV
          ? [across(left)]
          : destination === FitR
            ? [across(left), up(bottom), across(right), up(top)]
            : []
  return context.obj([openedPagesOf(context)[page] ?? PDFNull, key(name), ...position])
}
