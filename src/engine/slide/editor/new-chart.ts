/*
 * Builds a chart from settings and puts it on a slide as one action. The place is chosen first,
 * because the chart is made for its box. The chart then joins the page, gets its design, title and
 * legend, and finally its frame and the selection.
 */
import { applyNewTitleAndLegend } from '../../common/charts/data/chart-operations'
import { makeChartForType } from '../../common/charts/data/new-chart'
import type { CChartSettings } from '../../common/charts/model/chart-settings'
import { getChartType } from '../../common/charts/model/types/plot-type'
import { applyDesign } from '../../common/charts/styles/style-presets'
import { writeFrame } from '../../common/drawing/control/commands/written-frame'
import { runAction } from '../model/actions'
import {
  findFreePlaceholder,
  moveBesideEarlier,
  placeObject,
  selectPlaced,
  vacatePlaceholder,
} from '../model/commands/place-objects'
import { fitInto } from '../model/place-in-box'
import type { CPresentation } from '../model/presentation'
import { SlideAction } from '../model/slide-dfh'
import { drawingsOn } from '../model/slide-drawings'

/** Inserts a chart into an empty placeholder, or else in the middle of the slide, beside earlier charts there. */
export function insertChart(presentation: CPresentation, settings: CChartSettings): boolean {
  const { editedPage, currentPage } = presentation
  // Notes take no charts, so the slide they belong to is used.
  const page = editedPage?.drawingParentKind === 'notes' ? currentPage : editedPage
  if (!page) return false
  return runAction(presentation, SlideAction.Drawings, () => {
    // The focus may still be in the notes, while the chart goes onto the slide.
    presentation.focus = 'slide'
    const placeholder = findFreePlaceholder(page, 'chart')
    const place = placeholder ? vacatePlaceholder(page, placeholder) : { box: { x: 0, y: 0, ...page.size } }
    const chart = makeChartForType(settings, place.box)
    if (!chart) return
    const { extX: width = 0, extY: height = 0 } = chart.getFrame()
    // A chart in a placeholder fills its box. Otherwise the chart's own size is fitted into the
    // whole page.
    const frame = placeholder ? place.box : fitInto(place.box, { width, height }, false)
    placeObject(page, chart, place)
    // Chart designs look different on slides, and the chart got its design before it was on one.
    applyDesign(chart, getChartType(chart.plotArea))
    applyNewTitleAndLegend(chart, settings)
    writeFrame(chart, {
      x: frame.x,
      y: frame.y,
      extX: frame.width,
      extY: frame.height,
      rot: 0,
      flipH: false,
      flipV: false,
    })
    // A chart in a placeholder must stay in its box, so only a free one is moved.
    if (!placeholder) moveBesideEarlier(page, [chart])
    selectPlaced(drawingsOn(page), [chart])
  })
}
