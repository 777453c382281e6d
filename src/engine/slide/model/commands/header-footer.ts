import { PlaceholderType } from '../../../common/base/constants/drawing-codes'
import { Shape } from '../../../common/drawing/objects/shape/shape'
import { addTextContent } from '../../../common/drawing/objects/shape/shape-factory'
import { removeSelection, selectAll } from '../../../word/blocks/container-selection'
import { addToParagraph, typeTextIn } from '../../../word/blocks/container-typing'
import { removeSelected } from '../../../word/blocks/enter-and-delete'
import { CSimpleField } from '../../../word/text/containers/simple-field'
import { runsOf } from '../../../word/text/paragraph/paragraph-content'
import { CRunLanguage } from '../../../word/text/props/run-language'
import { CRunProps } from '../../../word/text/props/run-props'
import { runAction } from '../actions'
import { getTargetPages } from '../current-page'
import type { DateTimeRecord } from '../date-time-texts'
import type { MasterSlide } from '../master-slide'
import { hasMarginal, placeholderFor } from '../new-slide'
import { CHeaderFooter, pageFields } from '../page-props'
import { kindOf, placeholderOf } from '../placeholders'
import type { CPresentation } from '../presentation'
import { removeFromPage } from '../removed-drawings'
import { Slide } from '../slide'
import { SlideLayoutType } from '../slide-codes'
import { SlideAction } from '../slide-dfh'
import { createSlideField, slideFieldKind } from '../slide-fields'
import { SlideLayout } from '../slide-layout'
import { addDrawing, type SlidePage } from '../slide-page'
import { textInOneLine } from '../slide-titles'

/** Header and footer of a slide. Fields that are not set are not shown. */
export interface HeaderFooterSettings {
  readonly hasSlideNumber: boolean
  readonly footer?: string | undefined
  readonly header?: string | undefined
  readonly dateTime?: DateTimeRecord | undefined
}

const { dt, ftr, hdr, sldNum } = PlaceholderType

function findMarginal({ drawings }: SlidePage, type: PlaceholderType): Shape | undefined {
  const found = drawings.find(drawing => {
    const placeholder = placeholderOf(drawing)
    return placeholder !== undefined && kindOf(placeholder) === type
  })
  return found instanceof Shape ? found : undefined
}

/**
 * Returns the placeholder of a slide or layout for a type of header or footer. If it is missing, a new one is created
 * like that of the slide's layout or of the master. Returns undefined if they have none either.
 */
function ensureMarginal(page: Slide | SlideLayout, type: PlaceholderType): Shape | undefined {
  const found = findMarginal(page, type)
  if (found) return found
  const { master } = page
  const layout = page instanceof Slide ? page.layout : undefined
  const ofLayout = layout && findMarginal(layout, type)
  const source = ofLayout ?? (master && findMarginal(master, type))
  if (!source) return undefined
  const created = placeholderFor(source, ofLayout ? undefined : freeIndex([page, ...(layout ? [layout] : [])]))
  addDrawing(page, created)
  return created
}

/**
 * Returns an index that no placeholder of the pages has. Other programs can find a placeholder on a layout by its index
 * alone, so one with the index that it has on the master could get the place of another one.
 */
function freeIndex(pages: readonly SlidePage[]): string {
  const used = new Set(pages.flatMap(({ drawings }) => drawings.map(drawing => placeholderOf(drawing)?.idx)))
  let index = 10
  while (used.has(String(index))) index++
  return String(index)
}

/**
 * Writes text or a field into the placeholder of a type, with the formatting of its old text. Undefined removes the
 * placeholder from a slide. A layout keeps it.
 */
function setMarginal(
  page: Slide | SlideLayout,
  type: PlaceholderType,
  content: string | CSimpleField | undefined,
): void {
  if (content === undefined) {
    const found = page instanceof Slide && findMarginal(page, type)
    if (found) removeFromPage(page, found)
    return
  }
  const shape = ensureMarginal(page, type)
  // A new number can have a text around it, such as "Page 1".
  if (!shape || (type === sldNum && findField(shape))) return
  const text = addTextContent(shape)
  selectAll(text)
  removeSelected(text, 'forwards')
  removeSelection(text)
  if (content instanceof CSimpleField) addToParagraph(text, content)
  else typeTextIn(text, content)
}

/** Returns a field that is kept up to date, or a fixed text. */
export function dateTimeContent({ type, text = '', language }: DateTimeRecord): string | CSimpleField {
  if (!type) return text
  return createSlideField(type, new CRunProps({ Lang: new CRunLanguage({ Val: language }) }).share())
}

function isSameDate(one: DateTimeRecord | undefined, other: DateTimeRecord | undefined): boolean {
  if (!one || !other) return one === other
  return one.type === other.type && one.text === other.text && one.language === other.language
}

/** Returns the fields of `settings` that differ from those of `before`. */
function changesOf(before: HeaderFooterSettings, settings: HeaderFooterSettings): Partial<HeaderFooterSettings> {
  const { hasSlideNumber, footer, header, dateTime } = settings
  return {
    ...(hasSlideNumber !== before.hasSlideNumber && { hasSlideNumber }),
    ...(footer !== before.footer && { footer }),
    ...(header !== before.header && { header }),
    ...(!isSameDate(dateTime, before.dateTime) && { dateTime }),
  }
}

/**
 * Applies header and footer settings to a slide. Texts that the slide already has stay as they are, because they can
 * have several lines or formatting that the settings don't include. Title slides remain without headers and footers if
 * the presentation says so. Must be called within an undo step.
 */
export function applyHeaderFooterToSlide(slide: Slide, settings: HeaderFooterSettings): void {
  const { showSpecialPlsOnTitleSld } = slide.presentation?.props ?? {}
  const isBare = slide.layout?.props.type === SlideLayoutType.title && showSpecialPlsOnTitleSld === false
  writeChanges(slide, isBare ? { hasSlideNumber: false } : settings)
}

/** Writes what differs from the header and footer that a slide or layout already has. */
function writeChanges(page: Slide | SlideLayout, settings: HeaderFooterSettings): void {
  const changes = changesOf(getHeaderFooter(page), settings)
  const { hasSlideNumber, footer, header, dateTime } = changes
  if ('hasSlideNumber' in changes) setMarginal(page, sldNum, hasSlideNumber ? createSlideField('slidenum') : undefined)
  if ('footer' in changes) setMarginal(page, ftr, footer)
  if ('header' in changes) setMarginal(page, hdr, header)
  if ('dateTime' in changes) setMarginal(page, dt, dateTime && dateTimeContent(dateTime))
}

/** Returns the header and footer that new slides with the layouts of a master get. */
export function getForNewSlides(presentation: CPresentation, { layouts }: MasterSlide): HeaderFooterSettings {
  const offered = (type: PlaceholderType): readonly Shape[] =>
    layouts.flatMap(layout => (hasMarginal(presentation, layout, type) && findMarginal(layout, type)) || [])
  const textOf = (type: PlaceholderType): string | undefined => offered(type).map(textInOneLine).find(Boolean)
  return {
    hasSlideNumber: offered(sldNum).length > 0,
    footer: textOf(ftr),
    header: textOf(hdr),
    dateTime: offered(dt)
      .map(readDateTime)
      .find(({ type, text }) => type ?? text),
  }
}

/**
 * Sets the header and footer of slides that are added later with a layout of these masters. What `changes` doesn't
 * contain stays as it is. Must be called within an undo step.
 */
export function setForNewSlides(masters: readonly MasterSlide[], changes: Partial<HeaderFooterSettings>): void {
  const flags = {
    ...('hasSlideNumber' in changes && { sldNum: changes.hasSlideNumber === true }),
    ...('footer' in changes && { ftr: changes.footer !== undefined }),
    ...('header' in changes && { hdr: changes.header !== undefined }),
    ...('dateTime' in changes && { dt: changes.dateTime !== undefined }),
  }
  for (const page of masters.flatMap(master => [master, ...master.layouts])) {
    // New slides only get placeholders that their layout has, with its texts.
    if (page instanceof SlideLayout) writeChanges(page, { ...getHeaderFooter(page), ...changes })
    const { hf } = page.props
    // Layouts without flags follow their master, and masters without flags give new slides nothing.
    if (!hf && (page instanceof SlideLayout || !Object.values(flags).includes(true))) continue
    const all = hf?.copy() ?? new CHeaderFooter({ dt: false, ftr: false, hdr: false, sldNum: false })
    pageFields.hf.set(page, Object.assign(all, flags).share())
  }
}

/**
 * Applies header and footer settings to the selected slides or to all. The other slides only get what differs from the
 * current slide, so that a new slide number doesn't replace their footers. If nothing differs, they get all settings.
 * What all slides get, new ones get too.
 */
export function setHeaderFooter(presentation: CPresentation, settings: HeaderFooterSettings, toAll: boolean): boolean {
  const slides = toAll ? presentation.slides : getTargetPages(presentation).filter(page => page instanceof Slide)
  if (slides.length === 0) return false
  const { currentSlide } = presentation
  const changes = currentSlide ? changesOf(getHeaderFooter(currentSlide), settings) : {}
  const isChanged = Object.keys(changes).length > 0
  const apply = (): void => {
    const all = { footer: undefined, header: undefined, dateTime: undefined, ...settings }
    // The placeholders of slides refer to those of their layouts.
    if (toAll) setForNewSlides(presentation.slideMasters, isChanged ? changes : all)
    for (const slide of slides) {
      applyHeaderFooterToSlide(slide, isChanged ? { ...getHeaderFooter(slide), ...changes } : settings)
    }
  }
  return runAction(presentation, SlideAction.HeaderFooter, apply, { pages: slides, part: 'footer' })
}

/** Returns the header and footer of a slide or layout. */
export function getHeaderFooter(page: Slide | SlideLayout): HeaderFooterSettings {
  const [footer, header, date] = [ftr, hdr, dt].map(type => findMarginal(page, type))
  return {
    hasSlideNumber: findMarginal(page, sldNum) !== undefined,
    footer: footer && textInOneLine(footer),
    header: header && textInOneLine(header),
    dateTime: date && readDateTime(date),
  }
}

function readDateTime(shape: Shape): DateTimeRecord {
  const field = findField(shape)
  if (!field) return { text: textInOneLine(shape) }
  return { type: slideFieldKind(field), language: [...runsOf(field)][0]?.pr.Lang.Val }
}

/** Returns the field with a date or the slide number in a text, or undefined if there is none. */
function findField(shape: Shape): CSimpleField | undefined {
  const items = (shape.getParagraphs?.() ?? []).flatMap(({ content }) => content)
  return items.find((item): item is CSimpleField => item instanceof CSimpleField && slideFieldKind(item) !== undefined)
}
