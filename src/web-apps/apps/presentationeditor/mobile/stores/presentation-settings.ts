import { makeAutoObservable } from 'mobx'
import type { ListedColorScheme } from '../../../../../engine/slide/editor/design-commands'

/** In mm. */
type SlideSize = readonly [width: number, height: number]

/** Proportions that differ by less are the same. */
const tolerance = 0.001

/** What the settings offer for all slides. */
export class PresentationSettingsStore {
  slideSizes: readonly SlideSize[] = []
  currentPageSize: { readonly width: number; readonly height: number } | undefined = undefined
  /** The offered size with the proportions of the slides. */
  slideSizeIndex: number | undefined = undefined
  allSchemes: readonly ListedColorScheme[] | undefined = undefined

  constructor() {
    makeAutoObservable(this, undefined, { deep: false })
  }

  initSlideSizes(sizes: readonly SlideSize[]): void {
    this.slideSizes = sizes
  }

  /** Of two sizes with the same proportions, the later one counts. Slides of another shape change nothing. */
  changeSizeIndex(width: number, height: number): void {
    this.currentPageSize = { width, height }
    const proportion = height / width
    const index = this.slideSizes.findLastIndex(size => Math.abs(size[1] / size[0] - proportion) < tolerance)
    if (index >= 0) this.slideSizeIndex = index
  }

  addSchemes(schemes: readonly ListedColorScheme[]): void {
    this.allSchemes = schemes
  }
}

export const storePresentationSettings = new PresentationSettingsStore()
