import type { CThemeFontScheme } from '../../../common/drawing/format/theme-fonts'
import { shadingColor } from '../drawing/text-colors'
import type { SplitRun } from '../item-contract'
import { unscaledRunProps } from '../paragraph/compiled-props'
import { propsForTyping } from '../paragraph/neighbour-props'
import { stepFontSize } from '../props/font-size-steps'
import { allFonts, CRunFonts, FontHint, runFontSlots } from '../props/run-fonts'
import { CRunLanguage } from '../props/run-language'
import { CRunProps, lookFields, type RunPropsRequest } from '../props/run-props'
import { trackChanges } from '../props/track-changes-state'
import { collectFontKeys, type FontKey } from '../props/used-fonts'
import { runFormatting } from './run-changes'
import { trackedPropsChange } from './run-review'
import { splitRun } from './run-split'
import type { CTextRun } from './text-run'

/**
 * Changes the properties of the selection, or of the whole run with `toAll`. Without a selection, an empty run at the
 * cursor gets them, for the text that is typed next. Returns undefined if the run wasn't split: the whole run has the
 * properties now or had them before, or none of it is selected.
 */
export function applyRunProps(run: CTextRun, request: RunPropsRequest, toAll: boolean): SplitRun | undefined {
  // The selection of a paragraph can end at the edge of a run without containing any of it.
  if (!toAll && run.isSelected && run.isSelectionEmpty() && run.lastPosition > 0) return undefined
  const currentProps = toAll || run.isSelected ? run.pr : propsForTyping({ run, position: run.cursor })
  const next = changedRunProps(currentProps, request, unscaledRunProps(run))
  if (next.isEqual(run.pr, true)) return undefined
  const split = toAll ? undefined : splitSelection(run)
  setRunProps(split?.middle ?? run, next)
  return split
}

/**
 * Replaces the run's own properties. While changes are tracked, the run remembers the properties before the first
 * change.
 */
export function setRunProps(run: CTextRun, props: Readonly<CRunProps>): void {
  const isTracked = trackChanges.isOn && run.paragraph?.isInDocument !== false && !run.pr.PrChange
  const next = props.copy()
  if (isTracked) next.PrChange = trackedPropsChange(run.pr)
  runFormatting.set(run, next)
}

/** Changes the font size by one step, starting from the size that the text has, even if that comes from a style. */
export function stepRunFontSize(run: CTextRun, increase: boolean, toAll: boolean): SplitRun | undefined {
  return applyRunProps(run, nextFontSizes(unscaledRunProps(run), increase), toAll)
}

/** Font sizes of ordinary letters and of those of complex scripts such as Arabic, in points. */
export type FontSizes = Pick<CRunProps, 'FontSize' | 'FontSizeCS'>

/** Returns the font sizes that are one step larger or smaller. */
export function nextFontSizes(
  { FontSize = 0, FontSizeCS = FontSize }: Readonly<Partial<FontSizes>>,
  increase: boolean,
): FontSizes {
  return { FontSize: stepFontSize(increase, FontSize), FontSizeCS: stepFontSize(increase, FontSizeCS) }
}

/** Splits the run at the edges of the selection. Returns undefined if the whole run is selected, or if it is empty. */
function splitSelection(run: CTextRun): SplitRun | undefined {
  const { isSelected, selectionStart, selectionEnd, cursor, lastPosition } = run
  const start = isSelected ? Math.min(selectionStart, selectionEnd) : cursor
  const end = isSelected ? Math.max(selectionStart, selectionEnd) : cursor
  if (start <= 0 && end >= lastPosition) return undefined
  const right = end < run.elements.length ? splitRun(run, end) : undefined
  const left = start > 0 ? run : undefined
  const middle = left ? splitRun(run, start) : run
  left?.removeSelection()
  right?.removeSelection()
  if (isSelected) middle.selectAll(selectionStart <= selectionEnd ? 1 : -1)
  return { left, middle, right }
}

/**
 * Properties that `changedRunProps` doesn't simply take from the request. `PrChange` can't be requested at all: it
 * results from tracking changes.
 */
const withRules: ReadonlySet<string> = new Set([
  'FontFamily',
  'RFonts',
  'Lang',
  'Color',
  'Unifill',
  'TextFill',
  'TextOutline',
  'PrChange',
])

/**
 * Returns `props` with the requested changes. `present` has all properties of the text, including those from styles.
 */
export function changedRunProps(
  props: Readonly<CRunProps>,
  request: RunPropsRequest,
  present: Readonly<CRunProps> = props,
): CRunProps {
  const changed = props.copy()
  const { Bold, Italic, FontSize, FontFamily, RFonts, Lang } = request
  // The properties for complex scripts change too, unless the request sets them itself.
  if (Bold !== undefined) changed.BoldCS = Bold ?? undefined
  if (Italic !== undefined) changed.ItalicCS = Italic ?? undefined
  if (FontSize !== undefined) changed.FontSizeCS = FontSize ?? undefined
  for (const { name, set } of CRunProps.fields) {
    const value: unknown = Reflect.get(request, name)
    if (value !== undefined && !withRules.has(name)) set(changed, value ?? undefined)
  }
  // An automatic shading is only needed to hide another one.
  if (request.Shd?.Fill?.Auto && !shadingColor(present.Shd, {})) changed.Shd = props.Shd
  if (FontFamily === null) changed.FontFamily = undefined
  const fonts = FontFamily?.Name
    ? allFonts(FontFamily.Name)
    : RFonts === undefined && FontFamily === null
      ? null
      : RFonts
  if (fonts !== undefined) changed.RFonts = changedFonts(props.RFonts, fonts)
  if (Lang) changed.Lang = props.Lang.copy().merge(Lang)
  else if (Lang === null) changed.Lang = new CRunLanguage()
  changeColors(changed, request, present)
  return changed
}

/** Request that clears the formatting of text. Its language, script, shading and theme fonts stay. */
export const clearedLook: RunPropsRequest = {
  ...Object.fromEntries(lookFields.map(({ name }) => [name, null])),
  RFonts: new CRunFonts({ Latin: null, EastAsia: null, HAnsi: null, CS: null, Hint: null }).share(),
}

/**
 * Applies the requested colours. Text has only one of `Color`, `Unifill` and `TextFill`: a new one removes the others,
 * and the last one in this order wins.
 */
function changeColors(changed: CRunProps, request: RunPropsRequest, present: Readonly<CRunProps>): void {
  const { Color, TextOutline, UnifillChange, TextFillChange, OutlineChange } = request
  const Unifill = UnifillChange ? mergedOver(present.Unifill, UnifillChange) : request.Unifill
  const TextFill = TextFillChange ? mergedOver(present.TextFill, TextFillChange) : request.TextFill
  const forget = (): void => {
    changed.Color = changed.Unifill = changed.TextFill = undefined
  }
  if (Color !== undefined) {
    forget()
    changed.Color = Color ?? undefined
  }
  if (Unifill) forget()
  if (Unifill !== undefined) changed.Unifill = Unifill ?? undefined
  if (TextFill) forget()
  if (TextFill !== undefined) changed.TextFill = TextFill ?? undefined

  if (OutlineChange) changed.TextOutline = mergedOver(present.TextOutline, OutlineChange)
  else if (TextOutline !== undefined) changed.TextOutline = TextOutline ?? undefined
}

function mergedOver<Value extends { copy(): Value; merge(other: Value): Value }>(
  present: Value | undefined,
  change: Value,
): Value {
  return present ? present.copy().merge(change) : change.copy()
}

/**
 * Returns the fonts with the given changes. In each slot, a font replaces the theme font, and the other way round. Null
 * instead of fonts removes all of them.
 */
function changedFonts(fonts: Readonly<CRunFonts>, newFonts: Readonly<CRunFonts> | null): CRunFonts {
  if (!newFonts) return new CRunFonts()
  const changed = fonts.copy()
  for (const slot of runFontSlots) {
    const theme = `${slot}Theme` as const
    if (newFonts[slot] || newFonts[theme]) changed[slot] = changed[theme] = undefined
    if (newFonts[theme]) changed[theme] = newFonts[theme]
    else if (newFonts[slot]) changed[slot] = newFonts[slot]
    if (newFonts[slot] === null) changed[slot] = undefined
    if (newFonts[theme] === null) changed[theme] = undefined
  }
  if (newFonts.Hint !== undefined) changed.Hint = newFonts.Hint ?? undefined
  return changed
}

/** Changes the slots for which a font is given. If `fonts` is undefined, all of the run's own fonts are removed. */
export function setRunFonts(run: CTextRun, fonts: Readonly<CRunFonts> | undefined): void {
  setRunProps(run, changedRunProps(run.pr, { RFonts: fonts ?? null }))
}

/**
 * Turns complex script on or off. Such text has its own font size, bold and italic; where they are missing, the
 * previous values are taken over.
 */
export function setComplexScript(run: CTextRun, on: boolean): void {
  const { pr } = run
  if ((pr.CS ?? false) === on) return
  const next = pr.copy()
  next.CS = on || undefined
  next.RFonts = changedFonts(pr.RFonts, new CRunFonts({ Hint: on ? FontHint.CS : null }))
  if (on) {
    next.BoldCS ??= pr.Bold
    next.ItalicCS ??= pr.Italic
    next.FontSizeCS ??= pr.FontSize
  } else {
    next.Bold ??= pr.BoldCS
    next.Italic ??= pr.ItalicCS
    next.FontSize ??= pr.FontSizeCS
  }
  setRunProps(run, next)
}

/** Adds the fonts of the run and of its elements to `keys`. A run outside a paragraph has no fonts yet. */
export function collectRunFonts(run: CTextRun, keys: Map<string, FontKey>, scheme: Readonly<CThemeFontScheme>): void {
  if (!run.paragraph) return
  collectFontKeys(unscaledRunProps(run), keys, scheme)
  for (const element of run.elements) element.collectFonts?.(keys, scheme)
}
