declare module '../editor/event-registry' {
  interface EngineEvents {
    /** Raised when the zoom has changed. 1 is 100 %. */
    zyl_onZoomChanged: [zoom: number]
    zyl_onZoomFitChanged: [mode: ZoomFitMode]
  }
}

/**
 * How the zoom follows the size of the view: not at all, so that the width of the pages fits, or so that a whole page
 * fits.
 */
export const ZoomFitMode = { None: 0, Width: 1, Page: 2 } as const
export type ZoomFitMode = (typeof ZoomFitMode)[keyof typeof ZoomFitMode]
