/** Slide show in two windows: one for the slides, and one for the speaker. */
import { readPptyFile, writePptyFile } from '../../../common/binary/slide/ppty-file'
import type { PresentationEditor } from '../../editor/presentation-editor'
import { runSlideShow } from '../show-commands'
import { showReporterWait } from '../show-screens'
import { pressFromElsewhere } from '../show-targets'
import type { SlideShowPlayer } from '../slide-show-player'
import { nextStep, previousStep } from '../show-steps'
import type { ReceivedMessage } from './reporter-messages'
import type { ReporterToolbar } from './reporter-toolbar'
import { addReporterTools } from './reporter-view'
import { WindowLink } from './window-link'

// Largest values that a message can have
const mostKey = 255
const mostSlide = 1_000_000
/** Length in mm. */
const longest = 10_000

/**
 * Starts a show that the speaker controls in a second window, which opens at `address` and calls joinShow().
 * If that window can't be opened, a show in one window is started. Must be called inside the user's click.
 */
export async function openReporter(editor: PresentationEditor, address: string): Promise<void> {
  const opened = window.open(address, '_blank', 'popup')
  if (!opened) return editor.zyl_startShow()
  let player: SlideShowPlayer | undefined
  let wait: HTMLElement | undefined
  let isReady = false
  const start = (): void => {
    if (!isReady || !player) return
    wait?.remove()
    const document = new TextDecoder().decode(writePptyFile(editor.presentation))
    link.send({ main_command: true, document, slide: player.shownIndex })
  }
  const link = new WindowLink(opened, message => {
    if (message.text('reporter_command') === 'ready') {
      isReady = true
      start()
    } else if (player) obeyReporter(player, message)
  })
  player = await runSlideShow(editor, { prepare: place => (wait = showReporterWait(place.root)) })
  if (!player) return link.close()
  player.partner = {
    get leads() {
      return isReady && link.isOpen
    },
    keyPressed: key => link.send({ main_command: true, key }),
    clicked: () => link.send({ main_command: true, mouseUp: true, isMainMouseDown: true }),
    pressed: ({ x, y }, page) => link.send({ main_command: true, on_mouse_down: true, x, y, page }),
    resized: () => link.send({ main_command: true, resize: true }),
    ended() {
      link.send({ main_command: true, end: true })
      link.close()
    },
  }
  start()
}

/** Repeats an action of the speaker in this window. The speaker's window isn't notified of it. */
export function obeyReporter(player: SlideShowPlayer, message: ReceivedMessage): void {
  const slide = message.number('slide', mostSlide)
  switch (message.text('reporter_command')) {
    case 'next':
      // The transition can be over in the speaker's window, but not yet in this one.
      player.transition.finish(true)
      nextStep(player)
      if (slide !== undefined) player.followTo(slide)
      break
    case 'previous':
      player.transition.finish(true)
      previousStep(player)
      if (slide !== undefined) player.followTo(slide)
      break
    case 'go':
      player.showRequested(player.presentation.slides[slide ?? -1])
      break
    case 'on_mouse_down':
      pressFromElsewhere(player, message.number('page', mostSlide), message.point(longest))
      break
    case 'pointer':
      player.showPointer(message.point(1))
      break
    case 'ink':
      if (slide !== undefined && message.stroke) player.ink.addStroke(slide, message.stroke)
      break
    case 'erase':
      player.ink.removeStroke(slide ?? -1, message.number('index', mostSlide) ?? -1)
      break
    case 'erase_all':
      player.ink.removeAll()
      break
    case 'play':
      player.play()
      break
    case 'pause':
      player.pause()
      break
    case 'resize':
      player.resized()
      break
    case 'end':
      player.endShow()
      break
    default:
  }
}

/**
 * Joins the show of the window that has opened this page with openReporter().
 * Receives the presentation from there, and controls the show.
 */
export function joinShow(editor: PresentationEditor): void {
  const opener = window.opener as Window | null
  if (!opener) return
  let player: SlideShowPlayer | undefined
  const begin = async (payload: string, slide: number): Promise<void> => {
    editor.presentation = editor.createPresentation()
    readPptyFile(payload, editor.presentation)
    await editor.documentOpened()
    let toolbar: ReporterToolbar | undefined
    player = await runSlideShow(editor, {
      index: slide,
      prepare: place => (toolbar = addReporterTools(editor, place, message => link.send(message))),
    })
    if (!player || !toolbar) return
    const tools = toolbar
    player.partner = {
      leads: false,
      pressed: ({ x, y }, page) => link.send({ reporter_command: 'on_mouse_down', x, y, page }),
      stepped: (step, index) => link.send({ reporter_command: step, slide: index }),
      pointed: point => link.send({ reporter_command: 'pointer', ...point }),
      drawn: (index, stroke) => link.send({ reporter_command: 'ink', slide: index, ...tools.pen, ...stroke }),
      erased: (index, stroke) => link.send({ reporter_command: 'erase', slide: index, index: stroke }),
      resized: () => link.send({ reporter_command: 'resize' }),
      ended() {
        tools.stop()
        link.send({ reporter_command: 'end' })
        link.close()
        window.close()
      },
    }
    tools.connect(player)
  }
  const link = new WindowLink(opener, message => {
    if (!message.is('main_command')) return
    const payload = message.text('document')
    if (payload !== undefined && !player) void begin(payload, message.number('slide', mostSlide) ?? 0)
    else if (player) obeyMain(player, message)
  })
  link.send({ reporter_command: 'ready' })
}

function obeyMain(player: SlideShowPlayer, message: ReceivedMessage): void {
  const key = message.number('key', mostKey)
  if (key !== undefined) player.keys.onKey(key)
  else if (message.is('mouseUp')) player.clicked()
  else if (message.is('on_mouse_down'))
    pressFromElsewhere(player, message.number('page', mostSlide), message.point(longest))
  else if (message.is('resize')) player.resized()
  else if (message.is('end')) player.endShow()
}
