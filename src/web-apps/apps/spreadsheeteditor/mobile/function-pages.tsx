/** Help for the formula that is being typed: names that complete it, and the arguments of its functions. */
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { c_oZylPopUpSelectorType } from '../../../../engine/common/base/constants/pop-up-selector'
import type { ApplicationServices } from '../../common/mobile/services/application-services'
import { useServices } from '../../common/mobile/services/services-context'
import { IconButton, TextButton } from '../../common/mobile/ui/buttons'
import { Row } from '../../common/mobile/ui/rows'
import { usePlaceBesideCell } from './beside-cell'
import { listenToSpreadsheet, spreadsheetOf } from './controller/spreadsheet'
import { type FunctionRecord, storeFunctions } from './stores/functions'

const mostNames = 8

/** Function or defined name that completes the typed text. */
interface FunctionEntry {
  readonly name: string
  /** The function's English name; undefined for a defined name. */
  readonly type: string | undefined
}

interface FunctionCall {
  readonly name: string
  readonly argument: number
}

/** Returns the names that can complete the typed formula, and the function call at the caret. */
function useFormulaHelp(services: ApplicationServices) {
  const [entries, setEntries] = useState<readonly FunctionEntry[]>([])
  const [call, setCall] = useState<FunctionCall>()
  useEffect(() => {
    const complete = (names: readonly string[]) => {
      const editor = spreadsheetOf(services)
      setEntries(names.slice(0, mostNames).map(name => ({ name, type: editor?.zyl_getFormulaName(name) })))
    }
    const hint = (name: string | undefined, argument: number) =>
      setCall(name === undefined ? undefined : { name, argument })
    const edit = (state: string) => {
      if (state === 'formula') return
      setEntries([])
      setCall(undefined)
    }
    return listenToSpreadsheet(services, {
      zyl_onFunctionCompletion: complete,
      zyl_onFunctionHint: hint,
      zyl_onEditCell: edit,
    })
  }, [services])
  return { entries, call }
}

/** Help for the typed formula, shown over the sheet beside the edited cell. */
export const FormulaHelp = observer(function FormulaHelp() {
  const services = useServices()
  const { openPanels } = services
  const { entries, call } = useFormulaHelp(services)
  const element = usePlaceBesideCell(services, entries.length > 0)
  const [explained, setExplained] = useState<FunctionEntry>()
  const functions = storeFunctions.functions
  const insertFormula = (name: string) => {
    setExplained(undefined)
    const isFunction = spreadsheetOf(services)?.zyl_getFormulaName(name) !== undefined
    const { Func, Range } = c_oZylPopUpSelectorType
    spreadsheetOf(services)?.zyl_insertInCell(name, isFunction ? Func : Range, false)
  }
  const info = explained && entries.includes(explained) ? functions[explained.type ?? ''] : undefined
  const isExplaining = info !== undefined
  useEffect(() => {
    const close = () => setExplained(undefined)
    return isExplaining ? openPanels.add(close, { coversDocument: false }) : undefined
  }, [openPanels, isExplaining])
  const called = call && functions[spreadsheetOf(services)?.zyl_getFormulaName(call.name) ?? '']
  if (entries.length === 0 && !called) return null
  // Pressing the help doesn't take the focus away from the typed formula.
  return (
    <div ref={element} className="formula-help" onMouseDown={event => event.preventDefault()}>
      {explained && info ? (
        <FunctionInfoPage
          info={info}
          onBack={() => setExplained(undefined)}
          onInsert={() => insertFormula(explained.name)}
        />
      ) : (
        entries.length > 0 && (
          <ul id="functions-list" className="functions-list">
            {entries.map(entry => (
              <Row
                key={entry.name}
                title={breakableName(entry.name)}
                onClick={() => insertFormula(entry.name)}
                end={
                  entry.type !== undefined && functions[entry.type] ? (
                    <IconButton
                      icon="info"
                      label={services.translation.t('View.Add.textFunctionInfo')}
                      onClick={() => setExplained(entry)}
                    />
                  ) : undefined
                }
              />
            ))}
          </ul>
        )
      )}
      {entries.length === 0 && called && <ArgumentHint info={called} argument={call.argument} />}
    </div>
  )
})

/**
 * Allows a line break after each dot, because names such as FORECAST.ETS.SEASONALITY are too long for small screens.
 */
export const breakableName = (name: string): string => name.replaceAll('.', '.\u200B')

interface FunctionInfoPageProps {
  readonly info: FunctionRecord
  readonly onBack: () => void
  readonly onInsert: () => void
}

/** Explanation of a function. It is only a few lines high, so that the edited cell stays visible. */
function FunctionInfoPage({ info, onBack, onInsert }: FunctionInfoPageProps) {
  const { translation } = useServices()
  return (
    <div className="page-function-info">
      <header className="panel-bar">
        <div className="bar-start">
          <TextButton icon="back" text={translation.t('View.Add.textBack')} onClick={onBack} />
        </div>
        <h1>{info.caption}</h1>
        <div className="bar-end">
          <TextButton text={translation.t('View.Add.textInsert')} onClick={onInsert} />
        </div>
      </header>
      <FunctionInfoText {...info} />
    </div>
  )
}

export function FunctionInfoText({ caption, args, descr }: Pick<FunctionRecord, 'caption' | 'args' | 'descr'>) {
  return (
    <div className="function-info">
      <h3>{breakableName(args === '' ? caption : `${caption} ${args}`)}</h3>
      <p>{descr}</p>
    </div>
  )
}

/**
 * Shows the arguments of a function, such as "SUM (number1; number2; ...)", with the current one in bold. The last
 * argument also represents all further ones.
 */
function ArgumentHint({
  info: { caption, args },
  argument,
}: {
  readonly info: FunctionRecord
  readonly argument: number
}) {
  const separator = /[,;]/.exec(args)?.[0] ?? ','
  const names = args.replace(/^\(|\)$/g, '').split(separator)
  const current = Math.min(argument, names.length - 1)
  return (
    <p className="argument-hint">
      {`${caption}(`}
      {names.map((name, index) => (
        <span key={index}>
          {index > 0 && separator}
          {index === current ? <b>{name}</b> : name}
        </span>
      ))}
      )
    </p>
  )
}
