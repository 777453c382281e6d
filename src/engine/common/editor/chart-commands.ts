import {
  type ChartEditorData,
  createChartEditorData,
  type EditedChart,
  replaceChart,
} from '../charts/data/chart-editor-data'
import { paintDesign } from '../charts/data/design-previews'
import { LiveChartSettings } from '../charts/data/live-settings'
import { getChartSettings } from '../charts/data/read-settings'
import { c_oZylError } from '../base/constants/error-ids'
import { LegendChoice, TitleChoice } from '../charts/model/chart-codes'
import { CChartDrawing } from '../charts/model/chart-drawing'
import type { CChartSettings } from '../charts/model/chart-settings'
import { ChartType } from '../charts/model/chart-type'
import { getChartType } from '../charts/model/plot-type'
import { designsOf } from '../charts/styles/style-presets'
import { runSelectionCommand } from '../drawing/control/command-protocol'
import type { GraphicObjectsController } from '../drawing/control/controller'
import { getSelectedDrawings, isObjectProtected } from '../drawing/control/selection'
import { CShapeGroup } from '../drawing/objects/shape-group'
import { registerCommands } from './command-table'
import type { EditorBase } from './editor-base'

/** A look that is offered for a chart. */
export interface ChartDesign {
  readonly id: number
  /** The chart with that look, as a data address. */
  readonly picture: string
}

/** Charts are changed in the same way in all editors. */
export interface ChartCommands {
  /** Those of the selected chart, which change it at once; without one, those for a new chart. */
  zyl_getChartSettings(settingsOnly?: boolean): LiveChartSettings | undefined
  zyl_addChartDrawingObject(settings: CChartSettings): void
  /** For the selected chart; the pictures are painted while nothing else waits. */
  zyl_getChartDesigns(): Promise<readonly ChartDesign[]> | undefined
  /** The selected chart, for an editor of charts outside of the page. */
  zyl_getChartEditorData(): ChartEditorData | undefined
  /** The selected chart shows what such an editor has made of it. */
  replaceChart(edited: EditedChart): void
}

interface ChartEditor<Editor> {
  /** The drawings of the open document. */
  find(editor: Editor): GraphicObjectsController | undefined
  /** Only sheets have cells that a new chart could show. */
  newSettings?(editor: Editor): Partial<CChartSettings>
  /** As a step of its own. */
  insert(editor: Editor, settings: CChartSettings): void
}

const usualSettings: Partial<CChartSettings> = {
  ...{ type: ChartType.line, title: TitleChoice.noOverlay, legendPos: LegendChoice.right, separator: ',' },
}

/** Undefined unless exactly one is selected, perhaps in a group. */
export function findSelectedChart(controller: GraphicObjectsController | undefined): CChartDrawing | undefined {
  if (!controller) return undefined
  const drawings = getSelectedDrawings(controller)
  const charts = drawings
    .flatMap(drawing => (drawing instanceof CShapeGroup ? drawing.allDrawings : [drawing]))
    .filter(drawing => drawing instanceof CChartDrawing)
  return charts.length === 1 ? charts[0] : undefined
}

export function registerChartCommands<Editor extends EditorBase>(
  editorClass: { readonly prototype: Editor },
  { find, newSettings, insert }: ChartEditor<Editor>,
): void {
  registerCommands(editorClass, 'edit', {
    zyl_getChartSettings(editor: Editor): LiveChartSettings {
      const controller = find(editor)
      const chart = findSelectedChart(controller)
      if (!controller || !chart) return new LiveChartSettings({ ...usualSettings, ...newSettings?.(editor) })
      return new LiveChartSettings(getChartSettings(chart), change => {
        if (!editor.permits('edit') || isObjectProtected(controller)) return
        runSelectionCommand(controller, () => {
          const error = change() ?? c_oZylError.ID.No
          if (error !== c_oZylError.ID.No) editor.reportError(error)
        })
      })
    },

    zyl_addChartDrawingObject: insert,

    zyl_getChartEditorData(editor: Editor): ChartEditorData | undefined {
      const chart = findSelectedChart(find(editor))
      return chart && createChartEditorData(chart)
    },

    replaceChart(editor: Editor, edited: EditedChart): void {
      const controller = find(editor)
      const chart = findSelectedChart(controller)
      if (!controller || !chart || isObjectProtected(controller)) return
      runSelectionCommand(controller, () => void replaceChart(chart, edited))
    },

    async zyl_getChartDesigns(editor: Editor): Promise<readonly ChartDesign[]> {
      const chart = findSelectedChart(find(editor))
      const type = getChartType(chart?.plotArea)
      const designs: ChartDesign[] = []
      for (const id of chart ? designsOf(type) : []) {
        // A frame for each, so that nothing else waits.
        await new Promise(resolve => setTimeout(resolve))
        if (chart) designs.push({ id, picture: paintDesign(chart, id) })
      }
      return designs
    },
  })
}
