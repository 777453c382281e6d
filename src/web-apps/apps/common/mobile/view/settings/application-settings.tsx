/*
 * Lets the user choose the unit of measurement, the settings for comments and, if the
 * configuration allows it, the theme. A new unit passes through `changeUnit` to `Metric`, the
 * store, the storage and the editor, whereas a new theme is simply handed to the theme service.
 * The page observes the stores, so its lists follow their values.
 */
import { observer } from 'mobx-react-lite'
import { hasCommands } from '../../services/has-commands'
import { CommentSwitches } from '../../comments/comment-switches'
import { useServices } from '../../services/services-context'
import type { ThemeKey } from '../../stores/themes-store'
import { Page } from '../../ui/pages'
import { OptionList } from '../../ui/rows'
import { Metric, MetricUnit, STORED_UNIT } from '../../utils/metric'

/** Command of editors whose rulers use the same unit as the screens. */
interface RuledEditor {
  zyl_setDocumentUnits(unit: MetricUnit): void
}

/** Page with the settings of the application, which apply to all documents. */
export const ApplicationSettingsPage = observer(function ApplicationSettingsPage() {
  const { translation, stores, theme, storage, editorApi } = useServices()
  const { storeApplicationSettings, storeThemes } = stores
  const text = (name: string) => translation.t(`Settings.${name}`)
  // The unit is held in several places, which have to change together. The list on this page takes
  // its value from the store, so without that step it would go on showing the old unit.
  const changeUnit = (unit: MetricUnit) => {
    Metric.setCurrentMetric(unit)
    storeApplicationSettings.changeUnitMeasurement(unit)
    storage.setItem(STORED_UNIT, String(unit))
    const editor = editorApi.get()
    // An editor without this command is skipped, and the steps above still take effect.
    if (hasCommands<RuledEditor>(editor, 'zyl_setDocumentUnits')) editor.zyl_setDocumentUnits(unit)
  }
  const themes = Object.values(storeThemes.themes)
  return (
    <Page title={text('textApplication')}>
      <OptionList<MetricUnit>
        title={text('textUnit')}
        options={[
          { value: MetricUnit.Centimetre, displayValue: text('textCentimeter') },
          { value: MetricUnit.Point, displayValue: text('textPoint') },
          { value: MetricUnit.Inch, displayValue: text('textInch') },
        ]}
        value={storeApplicationSettings.unitMeasurement as MetricUnit}
        onChange={changeUnit}
      />
      <CommentSwitches />
      {storeThemes.isConfigSelectTheme && (
        <OptionList<ThemeKey>
          title={text('textTheme')}
          options={themes.map(({ type, text: name }) => ({ value: type, displayValue: name }))}
          value={storeThemes.colorTheme?.type ?? 'system'}
          onChange={type => theme.changeTheme(type)}
        />
      )}
    </Page>
  )
})
