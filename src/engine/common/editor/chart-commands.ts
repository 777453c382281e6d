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
import { ChartType } from '../charts/model/types/chart-type'
import { getChartType } from '../charts/model/types/plot-type'
import { designsOf } from '../charts/styles/style-presets'
import { runSelectionCommand } from '../drawing/control/commands/command-protocol'
import type { GraphicObjectsController } from '../drawing/control/controller'
import { getSelectedDrawings, isObjectProtected } from '../drawing/control/selection/selection'
import { leavesOf } from '../drawing/objects/shape/shape-group'
import { registerCommands } from './command-table'
import type { EditorBase } from './editor-base'

/** Predefined style that the user can choose for a chart. */
export interface ChartDesign {
  readonly id: number
  /** Picture of the chart in this style, as a data URL. */
  readonly picture: string
}

/**
 * Commands for charts, which are the same in all editors. They return undefined if a restriction forbids changing the
 * document.
 */
export interface ChartCommands {
  /**
   * Returns the settings of the selected chart. Setting one of them changes the chart immediately. Unless exactly one
   * chart is selected, returns the settings for a new one.
   */
  zyl_getChartSettings(settingsOnly?: boolean): LiveChartSettings | undefined
  zyl_addChartDrawingObject(settings: CChartSettings): void
  /** Inserts a chart of this type with the usual settings, not with those of a selected chart. */
  insertNewChart(type: ChartType): void
  /**
   * Returns the available styles for the selected chart, or an empty list unless exactly one chart is selected. Each
   * picture is painted in a task of its own, so that the page stays responsive.
   */
  zyl_getChartDesigns(): Promise<readonly ChartDesign[]> | undefined
  /**
   * Returns the data of the selected chart for a chart editor outside of the page, or undefined unless exactly one
   * chart is selected.
   */
  zyl_getChartEditorData(): ChartEditorData | undefined
  /** Applies the result of a chart editor outside of the page to the selected chart. */
  replaceChart(edited: EditedChart): void
}

interface ChartEditor<Editor> {
  /** Returns the drawings of the open document. */
  find(editor: Editor): GraphicObjectsController | undefined
  /** Returns more settings for a new chart. Only used for sheets, whose cells the chart can show. */
  newSettings?(editor: Editor): Partial<CChartSettings>
  /** Inserts a new chart as a separate undo step. */
  insert(editor: Editor, settings: CChartSettings): void
}

const usualSettings: Partial<CChartSettings> = {
  type: ChartType.line,
  title: TitleChoice.noOverlay,
  legendPos: LegendChoice.right,
  separator: ',',
}

/** Returns the selected chart, which can be in a group, or undefined unless exactly one is selected. */
export function findSelectedChart(controller: GraphicObjectsController | undefined): CChartDrawing | undefined {
  if (!controller) return undefined
  const drawings = getSelectedDrawings(controller)
  const charts = drawings.flatMap(leavesOf).filter(drawing => drawing instanceof CChartDrawing)
  return charts.length === 1 ? charts[0] : undefined
}

export function registerChartCommands<Editor extends EditorBase>(
  editorClass: { readonly prototype: Editor },
  { find, newSettings, insert }: ChartEditor<Editor>,
): void {
  const newChartSettings = (editor: Editor): LiveChartSettings =>
    new LiveChartSettings({ ...usualSettings, ...newSettings?.(editor) })

  registerCommands(editorClass, 'edit', {
    zyl_getChartSettings(editor: Editor): LiveChartSettings {
      const controller = find(editor)
      const chart = findSelectedChart(controller)
      if (!controller || !chart) return newChartSettings(editor)
      return new LiveChartSettings(getChartSettings(chart), change => {
        if (!editor.permits('edit') || isObjectProtected(controller)) return
        runSelectionCommand(controller, () => {
          const error = change() ?? c_oZylError.ID.No
          if (error !== c_oZylError.ID.No) editor.reportError(error)
        })
      })
    },

    zyl_addChartDrawingObject: insert,

    insertNewChart(editor: Editor, type: ChartType): void {
      insert(editor, Object.assign(newChartSettings(editor), { type }))
    },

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
        // Waits for the next task, so that nothing else is delayed.
        await new Promise(resolve => setTimeout(resolve))
        if (chart) designs.push({ id, picture: paintDesign(chart, id) })
      }
      return designs
    },
  })
}
