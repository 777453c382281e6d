import { emuPerMillimetre } from '../../common/base/constants/units'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { CChartDrawing } from '../../common/charts/model/chart-drawing'
import { getChartType } from '../../common/charts/model/types/plot-type'
import { applyDesign } from '../../common/charts/styles/style-presets'
import { getTextTargetContent } from '../../common/drawing/control/text/text-target'
import { drawingFields, transformFields } from '../../common/drawing/objects/drawing-props'
import { CJsonReader } from '../../common/json/json-reader'
import { ApiObject, indexIn, asNumber, wrapObject } from '../../word/api/api-object'
import type { ApiChart } from '../../word/api/chart'
import type { ApiShape } from '../../word/api/drawing'
import { insertEquation } from '../../word/api/equation'
import { objectsFromJson } from '../../word/api/from-json'
import { change } from '../../word/api/script-change'
import { SharedApi } from '../../word/api/shared-root'
import type { NewTable } from '../../word/api/table'
import { CBlockContainer } from '../../word/blocks/block-container'
import { addTextBox } from '../model/commands/new-shapes'
import { defaultTableStyle } from '../model/default-table-style'
import { createSlide } from '../model/new-slide'
import { presentationLists, type CPresentation } from '../model/presentation'
import { Slide } from '../model/slide'
import { SlideLayout } from '../model/slide-layout'
import { keepingLinks } from '../model/slide-links'
import { createPlaceholder, type ApiPlaceholder } from './placeholder'
import { ApiMaster, ApiSlide } from './slide'
import './slide-table'
import { createTheme, type ApiTheme } from './theme'

export class ApiPresentation extends ApiObject<CPresentation> {
  protected readonly kindName = 'presentation'

  GetCount(): number {
    return this.element.slides.length
  }

  GetItem(index: unknown): ApiObject | null {
    return wrapObject(this.element.slides[asNumber(index) ?? -1])
  }

  /** Inserts a slide that is not in the presentation yet. Returns whether it was inserted. */
  AddItem(item: unknown, index?: unknown): boolean {
    const slide = item instanceof ApiSlide ? item.element : undefined
    return slide !== undefined && !this.element.slides.includes(slide) && this.insert(slide, index)
  }

  private insert(slide: Slide, position?: unknown): boolean {
    const presentation = this.element
    const index = indexIn(position, presentation.slides.length)
    return change([], false, () => {
      keepingLinks(presentation, () => presentationLists.slides.insert(presentation, index, [slide]))
      return true
    })
  }

  GetCurrentSlide(): ApiObject | null {
    return wrapObject(this.element.currentSlide)
  }

  GetMasters(): readonly ApiMaster[] {
    return this.element.slideMasters.map(master => new ApiMaster(master))
  }

  /**
   * Adds a slide at the end. Without a given layout, it gets the layout of the last slide, or the first layout if there
   * are no slides. Returns null if `requestedLayout` is not a layout.
   */
  AddSlide(requestedLayout?: unknown): ApiObject | null {
    const presentation = this.element
    const { slides, slideMasters } = presentation
    const element = requestedLayout instanceof ApiObject ? requestedLayout.element : undefined
    const layout = element instanceof SlideLayout ? element : (slides.at(-1)?.layout ?? slideMasters[0]?.layouts[0])
    if (!layout || (requestedLayout !== undefined && requestedLayout !== null && layout !== element)) return null
    const slide = createSlide(presentation, layout)
    return this.insert(slide) ? wrapObject(slide) : null
  }

  /** Inserts an equation at the cursor, or in a new text box if no text is edited. */
  InsertEquation(text?: unknown, format?: unknown): boolean {
    const presentation = this.element
    const textNow = (): CBlockContainer | undefined =>
      presentation.currentDrawings && getTextTargetContent(presentation.currentDrawings.controller)
    const findText = (): CBlockContainer | undefined => {
      if (!textNow()) addTextBox(presentation)
      return textNow()
    }
    const edited = textNow()
    return change(edited ? [edited] : [], false, () => insertEquation(findText, text, format))
  }
}

/** The object that scripts in presentations use as `Api`. */
export class PresentationApi extends SharedApi {
  protected readonly text: CBlockContainer
  private readonly presentation: CPresentation

  constructor(presentation: CPresentation) {
    super()
    this.presentation = presentation
    this.text = runWithoutHistory(() => new CBlockContainer(undefined, { presentation: true }))
  }

  protected get newTable(): NewTable {
    const { text, presentation } = this
    return { text, width: (presentation.size.width * 2) / 3, styleId: defaultTableStyle(presentation) }
  }

  GetPresentation(): ApiPresentation {
    return new ApiPresentation(this.presentation)
  }

  CreatePlaceholder(type?: unknown, index?: unknown): ApiPlaceholder {
    return createPlaceholder(type, index)
  }

  CreateTheme(name: unknown, master: unknown, colors: unknown, formats: unknown, fonts: unknown): ApiTheme | null {
    return createTheme(name, master instanceof ApiMaster ? master.element : undefined, colors, formats, fonts)
  }

  override CreateChart(options: unknown): ApiChart | null {
    const chart = super.CreateChart(options)
    const { element } = chart ?? {}
    if (element instanceof CChartDrawing) {
      runWithoutHistory(() => {
        // Chart designs look different on slides.
        drawingFields.parent.set(element, this.presentation.allPages[0])
        applyDesign(element, getChartType(element.plotArea))
        drawingFields.parent.set(element, undefined)
      })
    }
    return chart
  }

  /** Creates text art. The last two arguments are its position on the slide, in EMU. Without them it is centred. */
  override CreateTextArt(...textArtArguments: readonly unknown[]): ApiShape {
    const art = super.CreateTextArt(...textArtArguments)
    const { element } = art
    const { width, height } = this.presentation.size
    const [x, y] = [textArtArguments[8], textArtArguments[9]].map(value =>
      (asNumber(value) ?? -1) > -1 ? asNumber(value) : undefined,
    )
    runWithoutHistory(() => {
      const { extX = 0, extY = 0 } = element.props.spPr.xfrm ?? {}
      transformFields.offX.set(element, x === undefined ? (width - extX) / 2 : x / emuPerMillimetre)
      transformFields.offY.set(element, y === undefined ? (height - extY) / 2 : y / emuPerMillimetre)
    })
    return art
  }

  /**
   * Reads text that `ToJSON` has written. Returns an object that is not in the presentation yet, an array of them, or
   * null for any other text.
   */
  FromJSON(text: unknown): ApiObject | readonly ApiObject[] | null {
    return objectsFromJson(new CJsonReader({ presentation: this.presentation }), text)
  }
}
