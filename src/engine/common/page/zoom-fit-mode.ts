declare module '../editor/event-registry' {
  interface EngineEvents {
    /** Raised when the zoom has changed. 1 is 100 %. */
    zyl_onZoomChanged: [zoom: number]
    zyl_onZoomFitChanged: [mode: ZoomFitMode]
  }
}

/** Whether the zoom follows the size of the view, so that the width of the pages or a whole page always fits. */
export const ZoomFitMode = { None: 0, Width: 1, Page: 2 } as const
export type ZoomFitMode = (typeof ZoomFitMode)[keyof typeof ZoomFitMode]
