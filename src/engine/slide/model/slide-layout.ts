/*
 * Ties a layout into the chain from slide to layout to master: presentation, theme and size are
 * all reached through `master`, so a layout without one has neither presentation nor theme.
 */
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { CPlaceholder } from '../../common/drawing/format/non-visual-properties'
import type { CDrawingTheme } from '../../common/drawing/format/theme'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { MasterSlide } from './master-slide'
import type { CSlidePageProps } from './page-props'
import { findOnLayout } from './placeholders'
import type { CPresentation } from './presentation'
import { SlideDFH } from './slide-dfh'
import { SlidePage, type PageSize } from './slide-page'
import { defaultSlideSize } from './slide-size'

/** A layout, which defines the positions of placeholders. Each slide refers to one. */
export class SlideLayout extends SlidePage {
  readonly classNumber = SlideDFH.Layout
  readonly drawingParentKind = 'layout'
  /** The master of the layout. It stays set when the layout is removed, because undo can restore the layout. */
  master: MasterSlide | undefined = undefined

  constructor(props?: Readonly<CSlidePageProps>, id?: string) {
    super(props, id)
  }

  /**
   * A removed layout keeps its master, so a result here doesn't prove that the layout is still in
   * use.
   */
  get presentation(): CPresentation | undefined {
    return this.master?.presentation
  }

  get theme(): CDrawingTheme | undefined {
    return this.master?.theme
  }

  /**
   * Falls back to the default size while there is no master or presentation.
   */
  get size(): PageSize {
    return this.presentation?.size ?? defaultSlideSize
  }

  get placeholderSource(): MasterSlide | undefined {
    return this.master
  }

  /**
   * Searches only the layout's own drawings, not those of the master.
   */
  override findPlaceholder(placeholder: Readonly<CPlaceholder>, isSingleBody: boolean): GraphicObjectBase | undefined {
    return findOnLayout(this.drawings, placeholder, isSingleBody)
  }

  /**
   * Found anew from the slides on each call, so `markUsers` reaches slides that have just switched
   * to this layout.
   */
  protected override getUsers(): Iterable<SlidePage> {
    return this.presentation?.slides.filter(({ layout }) => layout === this) ?? []
  }
}

// Objects created by id start with the shared empty properties and no master.
registerObjectClass(SlideDFH.Layout, id => new SlideLayout(undefined, id))
