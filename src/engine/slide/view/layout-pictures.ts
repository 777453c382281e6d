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
  /** Address of the preview picture. */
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
 * Reports the layouts of the current master with their preview pictures.
 * One picture is drawn per frame, while nothing else has to be drawn.
 */
export class LayoutPictures {
  private readonly presentation: () => CPresentation
  private sent: readonly SlideLayout[] = []
  private themeIndex: number | undefined = undefined

  constructor(presentation: () => CPresentation) {
    this.presentation = presentation
  }

  private get isOutdated(): boolean {
    const layouts = getCurrentMaster(this.presentation())?.layouts ?? []
    const isSame = layouts.length === this.sent.length && layouts.every((layout, index) => layout === this.sent[index])
    return !isSame || layouts.some(({ thumbnail }) => thumbnail === undefined)
  }

  /** Draws the next missing picture, or reports the layouts if none is missing. Returns whether there is more to do. */
  updateLayoutsList(): boolean {
    const presentation = this.presentation()
    const { editor, isMasterView } = presentation
    // In the master view no slide can take a layout, and each typed letter would change all pictures.
    if (isMasterView) return false
    const { layouts = [], size } = getCurrentMaster(presentation) ?? {}
    const themeIndex = getThemeIndex(presentation)
    if (this.themeIndex !== themeIndex) editor?.raise('zyl_onUpdateThemeIndex', themeIndex)
    this.themeIndex = themeIndex
    if (!size || !this.isOutdated) return false
    const next = layouts.find(({ thumbnail }) => thumbnail === undefined)
    if (next) getThumbnail(next)
    if (layouts.some(({ thumbnail }) => thumbnail === undefined)) return true
    this.sent = [...layouts]
    const [width, height] = [size.width, size.height].map(length => Math.round(length / millimetresPerPixel / 3))
    const shown = layouts.map((layout, index) => {
      const { type, name = '' } = layout.props
      return { index, type, name, image: getThumbnail(layout), width: width!, height: height! }
    })
    editor?.raise('zyl_onUpdateLayout', shown)
    return false
  }
}
