/*
 * Lets the user choose the unit of length and, where the configuration permits it, the theme. Both
 * lists show what the stores hold, so a choice appears once its store has changed. A theme is
 * handed to the theme service, while a unit is spread to several places by changeUnit.
 */
import { observer } from 'mobx-react-lite'
import { useServices } from '../../../../common/mobile/services/services-context'
import type { ThemeKey } from '../../../../common/mobile/stores/themes-store'
import { Page } from '../../../../common/mobile/ui/pages'
import { OptionList } from '../../../../common/mobile/ui/rows'
import { Metric, MetricUnit, STORED_UNIT } from '../../../../common/mobile/utils/metric'
import { wordEditorOf } from '../../controller/word-document'

/** What the user chooses for the application, whatever the document. */
export const ApplicationSettingsPage = observer(function ApplicationSettingsPage() {
  const services = useServices()
  const { translation, stores, theme, storage } = services
  const { storeApplicationSettings, storeThemes } = stores
  const text = (name: string) => translation.t(`Settings.${name}`)
  // Four places hold the unit and must agree: the converter, the store that this page shows, the
  // storage for the next start, and the editor. The converter comes before the store, so whatever
  // renders again because of the store already converts with the new unit. Storage holds strings,
  // hence the conversion.
  const changeUnit = (unit: MetricUnit) => {
    Metric.setCurrentMetric(unit)
    storeApplicationSettings.changeUnitMeasurement(unit)
    storage.setItem(STORED_UNIT, String(unit))
    wordEditorOf(services)?.zyl_setDocumentUnits(unit)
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
