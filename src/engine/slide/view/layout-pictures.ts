import { millimetresPerPixel } from '../../common/base/constants/units'
import { getCurrentMaster } from '../model/current-page'
import type { CPresentation } from '../model/presentation'
import type { SlideLayoutType } from '../model/slide-codes'
import type { SlideLayout } from '../model/slide-layout'
import { getThumbnail } from '../model/slide-picture'
import { getThemeIndex } from '../model/theme-list'

/** A layout that slides can take, as the screens offer it. */
export interface ShownLayout {
  /** Among those of the current master. */
  readonly index: number
  readonly type: SlideLayoutType | undefined
  readonly name: string
  /** The address of its picture, and that one's size in layout pixels. */
  readonly image: string
  readonly width: number
  readonly height: number
}

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** The layouts of the current master are others, or look different. */
    zyl_onUpdateLayout: [layouts: readonly ShownLayout[]]
    /** The current slide has another theme; see `getThemes`. */
    zyl_onUpdateThemeIndex: [index: number]
  }
}

/** Tells the screens which layouts there are. Their pictures are made one in a frame, while nothing else has to be drawn. */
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

  /** Makes the next picture, or tells of all. Answers whether there is more to do. */
  updateLayoutsList(): boolean {
    const presentation = this.presentation()
    const { editor, isMasterView } = presentation
    // No slide takes a layout there, and each letter would change all of them.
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
