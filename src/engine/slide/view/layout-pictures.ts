import { millimetresPerPixel } from '../../common/base/constants/units'
import { getCurrentMaster } from '../model/current-page'
import type { CPresentation } from '../model/presentation'
import type { SlideLayoutType } from '../model/slide-codes'
import type { SlideLayout } from '../model/slide-layout'
import { getThumbnail } from '../model/slide-picture'
import { getThemeIndex } from '../model/theme-list'

/** Layout that users can choose for a slide. */
export interface ShownLayout {
  /** Position among the layouts of the current master. */
  readonly index: number
  readonly type: SlideLayoutType | undefined
  readonly name: string
  /** Address of the preview picture, or "" until it is drawn. */
  readonly image: string
  /** Width of the preview picture, in layout pixels. */
  readonly width: number
  /** Height of the preview picture, in layout pixels. */
  readonly height: number
}

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Raised when the layouts of the current master have changed. */
    zyl_onUpdateLayout: [layouts: readonly ShownLayout[]]
    /** Raised when the current slide has another theme. `index` is its position in the result of `getThemes`. */
    zyl_onUpdateThemeIndex: [index: number]
  }
}

/**
 * Reports the layouts of the current master: their names immediately, and each preview picture as soon as it is drawn.
 */
export class LayoutPictures {
  private readonly presentation: () => CPresentation
  /** Pictures of the reported layouts. A changed layout keeps its old picture until the new one is drawn. */
  private pictures: ReadonlyMap<SlideLayout, string> = new Map()
  private themeIndex: number | undefined = undefined

  constructor(presentation: () => CPresentation) {
    this.presentation = presentation
  }

  /** Layouts that users can choose. */
  private get layouts(): readonly SlideLayout[] {
    const presentation = this.presentation()
    // In the master view no slide can take a layout, and each typed letter would change all pictures.
    return presentation.isMasterView ? [] : (getCurrentMaster(presentation)?.layouts ?? [])
  }

  /** Reports the current theme and the layouts if there are others than before. */
  updateLayoutsList(): void {
    const presentation = this.presentation()
    if (presentation.isMasterView) return
    const themeIndex = getThemeIndex(presentation)
    if (this.themeIndex !== themeIndex) presentation.editor?.raise('zyl_onUpdateThemeIndex', themeIndex)
    this.themeIndex = themeIndex
    const { layouts } = this
    const known = Array.from(this.pictures.keys())
    if (layouts.length !== known.length || layouts.some((layout, index) => layout !== known[index])) this.report()
  }

  /** Draws and reports the next missing picture. Returns false if none is missing. */
  drawNext(): boolean {
    const next = this.layouts.find(({ thumbnail }) => thumbnail === undefined)
    if (!next) return false
    getThumbnail(next)
    this.report()
    return true
  }

  private report(): void {
    const { layouts } = this
    const { editor, size } = this.presentation()
    this.pictures = new Map(layouts.map(layout => [layout, layout.thumbnail ?? this.pictures.get(layout) ?? '']))
    const [width, height] = [size.width, size.height].map(length => Math.round(length / millimetresPerPixel / 3))
    const shown = layouts.map((layout, index) => {
      const { type, name = '' } = layout.props
      return { index, type, name, image: this.pictures.get(layout) ?? '', width: width!, height: height! }
    })
    editor?.raise('zyl_onUpdateLayout', shown)
  }
}
