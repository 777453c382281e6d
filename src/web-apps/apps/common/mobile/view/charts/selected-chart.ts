/** Functions through which the screens access the selected chart. */
import { useEffect, useState } from 'react'
import type { LiveChartSettings } from '../../../../../../engine/common/charts/data/live-settings'
import { loadChartCode } from '../../../../../../engine/common/editor/chart-code'
import type { ChartCommands } from '../../../../../../engine/common/editor/chart-commands'
import { hasCommands } from '../../services/has-commands'
import { useServices } from '../../services/services-context'
import { type SelectedDrawings, useSelectedDrawings } from '../drawings/selected-drawings'

export function useChartTexts(): (name: string) => string {
  const { translation } = useServices()
  return name => translation.t(`Charts.${name}`)
}

export interface SelectedChart {
  readonly settings: LiveChartSettings
  readonly editor: SelectedDrawings['editor'] & ChartCommands
  readonly isLocked: boolean
}

/**
 * Returns the selected chart and follows the selection. Returns undefined if no chart is selected, or more than one.
 */
export function useSelectedChart(): SelectedChart | undefined {
  const { described, editor } = useSelectedDrawings() ?? {}
  const isChart = described?.kind === 'chart'
  const [, setLoaded] = useState(false)
  useEffect(() => {
    if (!isChart) return
    loadChartCode().then(
      () => setLoaded(true),
      () => undefined, // Without a connection, a chart is treated like any other drawing.
    )
  }, [isChart])
  if (!isChart || !hasCommands<SelectedChart['editor']>(editor, 'zyl_getChartSettings')) return undefined
  const settings = editor.zyl_getChartSettings(true)
  return settings?.drawing && { settings, editor, isLocked: described.value.Locked === true }
}
