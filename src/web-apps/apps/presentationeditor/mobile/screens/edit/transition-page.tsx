/*
 * Shows and changes the slide transition held in the slide format store. Each change sends only
 * the fields concerned to the engine, and the pages show the result when the store is updated. The
 * type decides which effects exist, and this in turn decides whether effect, duration and playback
 * are offered. The pages for type and effect read the store themselves, so they need no props and
 * stay current while open.
 */
import { observer } from 'mobx-react-lite'
import type { PresentationEditor } from '../../../../../../engine/slide/editor/presentation-editor'
import type { CZylSlideTransition } from '../../../../../../engine/slide/model/slide-transition'
import { useServices } from '../../../../common/mobile/services/services-context'
import { TextButton } from '../../../../common/mobile/ui/buttons'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { OptionList, Row, Rows, StepperRow, SwitchRow } from '../../../../common/mobile/ui/rows'
import { presentationOf } from '../../controller/presentation'
import { storeSlideFormat } from '../../stores/slide-format'
import { effectsOf, startOfType, transitionTypes } from './transitions'

/** Returns the text key for the type of a transition. Unknown types are shown as "none". */
export function transitionText({ type }: Readonly<CZylSlideTransition>): string {
  // Each entry of `transitionTypes` begins with the type and its text key.
  return transitionTypes.find(([each]) => each === type)?.[1] ?? 'textNone'
}

// Limits and step width of the duration and the delay, in seconds
const longestDuration = 60
/**
 * Also in seconds, while the engine's times are in ms; `stepTime` converts between them.
 */
const longestDelay = 300
const step = 0.5

/** Returns the time in ms after one step up or down. The result is between 0 and `most`, which is in seconds. */
function stepTime(time: number, isMore: boolean, most: number): number {
  // Times between two steps go to the nearest step in the chosen direction. 1300 ms is 2.6 steps:
  // up gives floor(3.6) = 3 steps or 1500 ms, down gives ceil(1.6) = 2 steps or 1000 ms. From 1500
  // ms, exactly 3 steps, up leads to 2000 and down to 1000.
  const seconds = time / 1000
  const next = isMore ? Math.floor(seconds / step + 1) * step : Math.ceil(seconds / step - 1) * step
  // One step down from 0 would be -0.5 seconds and becomes 0; one step up from 60 seconds with a
  // limit of 60 stays at 60000 ms.
  return Math.max(0, Math.min(next, most)) * 1000
}

/** Page for the transition to the slide, and for what leads from the slide to the next one: a tap, a delay or both. */
export const TransitionPage = observer(function TransitionPage() {
  const services = useServices()
  const pages = usePages()
  const { transition } = storeSlideFormat.format ?? {}
  const text = (name: string) => services.translation.t(`View.Edit.${name}`)
  // Must stay below the hooks, which have to run in every render.
  if (!transition) return null
  // Defaults for fields that the transition leaves undefined. `option` has none, so the effect row
  // then has no value unless an effect is listed for undefined.
  const {
    type = 0,
    option,
    duration = 0,
    advanceOnClick = true,
    advanceAfterTime = false,
    advanceTime = 0,
  } = transition
  const change = (fields: Parameters<PresentationEditor['zyl_setSlideTransition']>[0]) =>
    presentationOf(services)?.zyl_setSlideTransition(fields)
  // Empty for a type without effects. The rows for effect and duration and the play button are
  // then left out, while the settings for going on to the next slide remain.
  const effects = effectsOf(type)
  const effect = effects.find(({ value }) => value === option)
  // Shows 1500 ms as 1.5, followed by the translated unit.
  const seconds = (time: number) => `${time / 1000} ${text('textSeconds')}`
  return (
    <Page title={text('textTransitions')}>
      <Rows>
        <Row
          title={text('textType')}
          value={text(transitionText(transition))}
          opensPage
          onClick={() => pages.open(<TransitionTypePage />)}
        />
        {effects.length > 0 && (
          <Row
            title={text('textEffect')}
            value={effect && text(effect.text)}
            opensPage
            onClick={() => pages.open(<TransitionEffectPage />)}
          />
        )}
        {effects.length > 0 && (
          <StepperRow
            title={text('textDuration')}
            value={seconds(duration)}
            onStep={isMore => change({ duration: stepTime(duration, isMore, longestDuration) })}
          />
        )}
      </Rows>
      <Rows>
        <SwitchRow
          title={text('textStartOnClick')}
          isOn={advanceOnClick}
          onChange={isOn => change({ advanceOnClick: isOn })}
        />
        <SwitchRow
          title={text('textDelay')}
          isOn={advanceAfterTime}
          onChange={isOn => change({ advanceAfterTime: isOn })}
        />
        {advanceAfterTime && (
          <StepperRow
            title={text('textDelayTime')}
            value={seconds(advanceTime)}
            onStep={isMore => change({ advanceTime: stepTime(advanceTime, isMore, longestDelay) })}
          />
        )}
      </Rows>
      <div className="page-buttons">
        {effects.length > 0 && (
          <TextButton text={text('textPlay')} onClick={() => void presentationOf(services)?.zyl_playTransition()} />
        )}
        <TextButton
          isMain
          text={text('textApplyAll')}
          onClick={() => presentationOf(services)?.zyl_applyTransitionToAll()}
        />
      </div>
    </Page>
  )
})

/**
 * A chosen type is sent as the fields that `startOfType` derives from it and the current
 * transition, not as the type alone, since the options differ from type to type.
 */
const TransitionTypePage = observer(function TransitionTypePage() {
  const services = useServices()
  const { transition } = storeSlideFormat.format ?? {}
  const text = (name: string) => services.translation.t(`View.Edit.${name}`)
  if (!transition) return null
  // A type that is not in the list marks the first entry.
  const shown = transitionTypes.find(([type]) => type === transition.type) ?? transitionTypes[0]
  return (
    <Page title={text('textType')}>
      <OptionList
        options={transitionTypes.map(([value, name]) => ({ value, displayValue: text(name) }))}
        value={shown?.[0]}
        onChange={type =>
          type !== undefined && presentationOf(services)?.zyl_setSlideTransition(startOfType(type, transition))
        }
      />
    </Page>
  )
})

/**
 * Lists the effects of the current type and sends only the chosen option, so type and duration are
 * not part of the change. Without a transition it uses the effects of type 0.
 */
const TransitionEffectPage = observer(function TransitionEffectPage() {
  const services = useServices()
  const { transition } = storeSlideFormat.format ?? {}
  const text = (name: string) => services.translation.t(`View.Edit.${name}`)
  return (
    <Page title={text('textEffect')}>
      <OptionList
        options={effectsOf(transition?.type ?? 0).map(({ value, text: name }) => ({ value, displayValue: text(name) }))}
        value={transition?.option}
        onChange={option => presentationOf(services)?.zyl_setSlideTransition({ option })}
      />
    </Page>
  )
})
