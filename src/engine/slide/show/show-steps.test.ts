/*
 * Drives a speaker's show with random steps and passes each reported step to an audience's show,
 * which must end up in the same state. Both are stubs that count animation steps and hold a flag
 * for a running transition.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import { ReceivedMessage } from './reporter/reporter-messages'
import { obeyReporter } from './reporter/reporter-window'
import type { ShowPartner } from './show-partner'
import { nextStep, previousStep } from './show-steps'
import type { SlideShowPlayer } from './slide-show-player'

/** Returns a show that plays a transition to a slide with many animations. */
function showWithAnimations(partner?: Partial<ShowPartner>) {
  const show = { steps: 0, isLate: true }
  const moveBy = (step: number) => () => {
    show.steps += step
    // True means that an animation took the step, so nextStep and previousStep don't look for
    // another slide.
    return true
  }
  const transition = {
    get IsPlaying() {
      return show.isLate
    },
    finish: () => (show.isLate = false),
  }
  const player = {
    partner,
    transition,
    shownIndex: 0,
    presentation: { slides: [{}] },
    current: { isAnimated: true, playback: { next: moveBy(1), back: moveBy(-1) } },
    followTo() {},
    showRequested: transition.finish,
  } as unknown as SlideShowPlayer
  return { show, player }
}

test('both windows of a show are at the same step, whichever ends its transition first', () => {
  const random = new Random(1)
  for (let round = 0; round < 50; round++) {
    const audience = showWithAnimations()
    const speaker = showWithAnimations({
      stepped: (step, slide) =>
        obeyReporter(audience.player, ReceivedMessage.read(JSON.stringify({ reporter_command: step, slide }))!),
    })
    for (let count = 0; count < 5; count++) {
      // Either transition may end by itself, so one window can still be playing when the other is
      // not.
      for (const { show } of [speaker, audience]) if (random.below(3) === 0) show.isLate = false
      random.pick(nextStep, previousStep)(speaker.player)
      // Compares the step count and the transition flag after every single step.
      expect(audience.show).toEqual(speaker.show)
    }
  }
})
