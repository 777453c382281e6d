import { CSolidFillSpec, type CFillSpec } from '../../../common/drawing/format/fills'
import { themeFields } from '../../../common/drawing/format/theme'
import { withExplicitColors } from '../../../common/drawing/objects/explicit-formatting'
import { Shape } from '../../../common/drawing/objects/shape/shape'
import { calculateBrush } from '../../../common/drawing/objects/shape/shape-appearance'
import { isVisible } from '../../../common/graphics/shape-painter'
import { compiledMarkProps, compiledRunProps } from '../../../word/text/paragraph/compiled-props'
import { runsOf } from '../../../word/text/paragraph/paragraph-content'
import { applyMarkProps } from '../../../word/text/paragraph/paragraph-mark'
import type { CRunProps, RunPropsRequest } from '../../../word/text/props/run-props'
import { runAction } from '../actions'
import { builtInThemes, createThemedMaster } from '../built-in-themes'
import { getCurrentMaster, getTargetPages } from '../current-page'
import { findLikeLayout, findMoved, followLayout } from '../layout-choice'
import type { MasterSlide } from '../master-slide'
import { CSlideBackground, pageFields } from '../page-props'
import { presentationLists, type CPresentation } from '../presentation'
import { isBackgroundColor, isTextLegible } from '../slide-background'
import { SlideAction } from '../slide-dfh'
import type { SlidePage } from '../slide-page'
import { getColorSchemes, getThemes } from '../theme-list'
import { getForNewSlides, setForNewSlides } from './header-footer'
import { removePage } from './slide-list'

/**
 * Sets the background of the selected pages, whose text stays legible. Undefined gives them the background of their
 * layout or master.
 */
export function setBackground(presentation: CPresentation, fill: CFillSpec | undefined): boolean {
  const pages = getTargetPages(presentation)
  if (pages.length === 0) return false
  const background = fill && new CSlideBackground({ bgPr: fill }).share()
  const set = (): void => {
    for (const page of pages) {
      pageFields.background.set(page, background)
      // Masters need their own colours.
      if (page.placeholderSource) adaptTextColors(page)
    }
  }
  return runAction(presentation, SlideAction.Background, set, { pages, part: 'background' })
}

/**
 * Gives a page with a new background the usual colours for text. If these can't be read on it, dark and light colours
 * are exchanged.
 */
function adaptTextColors(page: SlidePage): void {
  const { colorContext, props } = page
  const { background, clrMap } = props
  if (background && isTextLegible(page)) return
  if (clrMap) pageFields.clrMap.set(page, undefined)
  if (!background?.bgPr) return
  // Colours of the theme in the background would change too.
  const bgPr = withExplicitColors(background.bgPr, colorContext)
  pageFields.background.set(page, new CSlideBackground({ bgPr }).share())
  if (isTextLegible(page)) return
  keepLightLetters(page)
  const { bg1, tx1, bg2, tx2 } = page.colorMap
  const exchanged = Object.assign(page.colorMap.copy(), { bg1: tx1, tx1: bg1, bg2: tx2, tx2: bg2 })
  pageFields.clrMap.set(page, exchanged.share())
}

/**
 * Gives letters in a background colour of the theme, such as white titles on red, the same colour as a fixed one. They
 * keep it when dark and light colours are exchanged. In shapes with a fill, letters and fill change together.
 */
function keepLightLetters({ drawings, colorContext }: SlidePage): void {
  const fixedColor = ({ TextFill, Unifill }: Readonly<CRunProps>): RunPropsRequest => {
    const fill = TextFill ?? Unifill
    if (!(fill?.fill instanceof CSolidFillSpec) || !isBackgroundColor(fill.fill.color)) return {}
    return { [TextFill ? 'TextFill' : 'Unifill']: withExplicitColors(fill, colorContext).share() }
  }
  for (const drawing of drawings) {
    if (!(drawing instanceof Shape) || isVisible(calculateBrush(drawing))) continue
    for (const paragraph of drawing.getParagraphs()) {
      for (const run of runsOf(paragraph)) run.applyRunProps(fixedColor(compiledRunProps(run)), true)
      // The mark has the colour of text that is typed into an empty paragraph.
      applyMarkProps(paragraph, fixedColor(compiledMarkProps(paragraph)))
    }
  }
}

/**
 * Gives all slides the background of the current one, including slides that are added later. With a background of its
 * own, they also get its colours for text, so that text can be read on it.
 */
export function applyBackgroundToAll(presentation: CPresentation): boolean {
  const { currentSlide, slides, slideMasters } = presentation
  if (!currentSlide) return false
  const { colorMap, colorContext, backgroundFill, theme } = currentSlide
  const { background, showMasterSp } = currentSlide.props
  // Colours and fills of the theme would look different in a theme that has others.
  const explicit = new CSlideBackground({ bgPr: withExplicitColors(backgroundFill, colorContext) }).share()
  const looksSame = ({ theme: other }: MasterSlide): boolean =>
    other === theme ||
    (background?.bgPr !== undefined &&
      theme !== undefined &&
      other?.props.clrScheme.isEqual(theme.props.clrScheme) === true)
  const apply = (): void => {
    if (background) for (const slide of slides) if (!slide.colorMap.isEqual(colorMap)) keepLightLetters(slide)
    const followers = [...slides, ...slideMasters.flatMap(({ layouts }) => layouts)]
    if (background) for (const page of followers) if (page.props.clrMap) pageFields.clrMap.set(page, undefined)
    for (const slide of slides) {
      pageFields.background.set(slide, undefined)
      pageFields.showMasterSp.set(slide, showMasterSp)
    }
    for (const master of slideMasters) {
      for (const layout of master.layouts) pageFields.background.set(layout, undefined)
      if (!background) continue
      pageFields.background.set(master, looksSame(master) ? background : explicit)
      if (!master.colorMap.isEqual(colorMap)) pageFields.clrMap.set(master, colorMap)
    }
  }
  return runAction(presentation, SlideAction.Background, apply, { pages: slides, part: 'background' })
}

/**
 * Gives all slides another master: an existing one, or a new one with a built-in theme. See `ThemeEntry` for the
 * `index`.
 */
export function setTheme(presentation: CPresentation, index: number): boolean {
  const { slides, slideMasters, size } = presentation
  const entry = getThemes(presentation).find(theme => theme.index === index)
  const builtIn = builtInThemes[index]
  if (!entry) return false
  const apply = (): void => {
    const master = entry.master ?? (builtIn && createThemedMaster(builtIn, size))
    if (!master) return
    if (!entry.master) {
      const before = getCurrentMaster(presentation)
      if (before) setForNewSlides([master], getForNewSlides(presentation, before))
      presentationLists.slideMasters.insert(presentation, slideMasters.length, [master])
    }
    for (const slide of slides) {
      const layout = slide.master === master ? undefined : findLikeLayout(master, slide)
      if (layout) followLayout(slide, layout, { moved: findMoved(slide) })
    }
    presentation.lastMaster = master
    removeUnusedMasters(presentation, master)
  }
  return runAction(presentation, SlideAction.Theme, apply, { pages: slides, part: 'layout' })
}

function removeUnusedMasters(presentation: CPresentation, chosen: MasterSlide): void {
  const used = new Set(presentation.slides.map(({ master }) => master))
  for (const master of [...presentation.slideMasters]) {
    if (master !== chosen && !used.has(master) && !master.props.preserve) removePage(presentation, master)
  }
}

/**
 * Changes the colours of all slides, even if they have different masters. `index` refers to what `getColorSchemes`
 * returns for the current master's theme.
 */
export function setColorScheme(presentation: CPresentation, index: number): boolean {
  const chosen = getColorSchemes(getCurrentMaster(presentation)?.theme)[index]
  if (!chosen) return false
  return runAction(presentation, SlideAction.Theme, () => {
    const { clrScheme, clrMap } = chosen
    for (const master of presentation.slideMasters) {
      if (master.theme) themeFields.clrScheme.set(master.theme, clrScheme)
      if (clrMap.bg1 !== undefined) pageFields.clrMap.set(master, clrMap)
    }
  })
}
