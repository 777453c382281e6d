/*
 * Builds the speaker's controls and turns clicks on them into calls on the show's player. Play,
 * pause and erasing all ink also go to the other window through `send`. The elements exist from
 * construction on, but the play, pointer and pen controls have no effect on a show until connect()
 * hands over the player. Pointer, pen, highlighter and eraser exclude each other:
 * `player.isPointing` and the `data-checked` mark in the menu record which one is in use, and
 * switchPointer(), use() and putAway() keep the two in step. stop() ends the timers when the show
 * is over.
 */
import { platform } from '../../../common/base/platform'
import { translate } from '../../../common/base/translate'
import { startEraser, startPen } from '../../../common/drawing/control/commands/ink-tools'
import type { SlideShowPlayer } from '../slide-show-player'
import { inkStroke } from '../show-ink'
import type { InkStroke, ReporterMessage } from './reporter-messages'

type Tool = 'pen' | 'highlighter' | 'eraser' | 'erase-all'
type Pen = Omit<InkStroke, 'points'>

const tools: readonly (readonly [tool: Tool, text: string])[] = [
  ['pen', 'Pen'],
  ['highlighter', 'Highlighter'],
  ['eraser', 'Eraser'],
  ['erase-all', 'Erase all ink'],
]
/**
 * Keep the form "#rrggbb": a stroke is sent with the colour of `pen`, and ReceivedMessage.stroke
 * rejects any other form.
 */
const colors = ['#ff0000', '#ffc000', '#ffff00', '#00b050', '#0070c0', '#7030a0', '#000000', '#ffffff']

const normal = 'btn-text-default-img'
const pressed = 'btn-text-default-img2'

const styles = `
#dem_toolbar { position: absolute; inset: auto 0 0; height: 48px; display: flex; align-items: center; gap: 8px; padding: 0 12px }
#dem_toolbar button { min-width: 44px; height: 40px; border: 0; border-radius: 6px; color: #fff; font-size: 20px; background: #333 }
#dem_toolbar button.${pressed} { background: #0070c0 }
#dem_id_time { margin-inline-end: auto; font-variant-numeric: tabular-nums }
#dem_id_draw_menu { position: absolute; display: none; width: 196px; padding: 6px; border-radius: 6px; background: #333 }
#dem_id_draw_menu a { display: block; padding: 8px; color: #fff; text-decoration: none; cursor: pointer }
#dem_id_draw_menu a[data-checked=true] { background: #0070c0 }
#dem_id_draw_menu a[data-value] { display: inline-block; width: 28px; height: 28px; margin: 4px; padding: 0 }
#dem_id_tip { position: absolute; padding: 4px 8px; border-radius: 4px; background: #555; visibility: hidden; pointer-events: none }
#dem_id_tip.show { visibility: visible }
.btn-play::before { content: '▶' }
.btn-pause::before { content: '❚❚' }
.btn-pointer::before, .btn-pointer-active::before { content: '◉' }
.btn-pen::before, .btn-pen-active::before { content: '✎' }
.btn-highlighter::before, .btn-highlighter-active::before { content: '▰' }
.btn-eraser::before, .btn-eraser-active::before { content: '⌫' }
`

/** Distance of a tooltip from its button, in layout pixels. */
const tipDistance = 10
/** Smallest distance of a tooltip from the edges of the window, in layout pixels. */
const tipMargin = 5

/** Toolbar below the slide in the speaker's window, with the slide number, the time, a pointer and pens. */
export class ReporterToolbar {
  private readonly bar: HTMLElement
  private readonly menu: HTMLElement
  private readonly tip: HTMLElement
  private readonly send: (message: ReporterMessage) => void
  private player: SlideShowPlayer | undefined = undefined
  /**
   * Must be declared before `pen`, whose initial value reads it. It outlives a change of tool, so
   * the next pen or highlighter gets the colour chosen last.
   */
  private color = '#ff0000'
  /**
   * Doubles as the state of the show: playOrPause() takes undefined to mean paused, so it has to
   * be reset after clearInterval().
   */
  private timer: ReturnType<typeof setInterval> | undefined = undefined
  private tipTimer: ReturnType<typeof setTimeout> | undefined = undefined
  /**
   * Value of the clock when the show was last resumed. It covers the running stretch only; earlier
   * ones are summed in `elapsed`.
   */
  private start = 0
  /** Time of the show before the last pause, in ms. */
  private elapsed = 0
  /** Pen or highlighter that was chosen last. */
  pen: Pen = { color: this.color, size: 1, opacity: 100 }

  constructor(root: HTMLElement, send: (message: ReporterMessage) => void) {
    this.send = send
    const page = root.ownerDocument
    const add = <Tag extends keyof HTMLElementTagNameMap>(to: HTMLElement, tag: Tag, id: string, className = '') => {
      const element = Object.assign(page.createElement(tag), { id, className })
      to.append(element)
      return element
    }
    add(root, 'style', 'dem_styles').textContent = styles
    this.bar = add(root, 'div', 'dem_toolbar')
    add(this.bar, 'span', 'dem_id_slides')
    add(this.bar, 'span', 'dem_id_time').textContent = elapsedText(0)
    const addButton = (id: string, icon: string, text: string, press: (event: MouseEvent) => void): void => {
      const button = add(this.bar, 'button', id, normal)
      button.type = 'button'
      button.setAttribute('aria-label', translate(text))
      // The icon has its own span, so its class can change independently of the button's pressed
      // state. The methods below find it by the button's id plus "_span".
      add(button, 'span', `${id}_span`, icon)
      button.addEventListener('click', press)
      button.addEventListener('pointerenter', () => this.showTip(button, translate(text)))
      button.addEventListener('pointerleave', () => this.hideTip())
    }
    addButton('dem_id_play', 'btn-play', 'Play or pause', () => this.playOrPause())
    addButton('dem_id_pointer', 'btn-pointer', 'Pointer', () => this.switchPointer())
    addButton('dem_id_draw_menu_trigger', 'btn-pen', 'Draw', event => this.openMenu(event))
    this.menu = add(root, 'div', 'dem_id_draw_menu')
    for (const [tool, text] of tools) {
      const item = this.menu.appendChild(page.createElement('a'))
      // `data-tool` is what chooseTool() reads and what use() searches for. Colours get
      // `data-value` instead, which the styles use to lay them out as small squares.
      Object.assign(item.dataset, { tool, ratio: '1' })
      item.textContent = translate(text)
      item.addEventListener('click', () => this.chooseTool(item))
    }
    for (const value of colors) {
      const item = this.menu.appendChild(page.createElement('a'))
      Object.assign(item.dataset, { value, ratio: '1' })
      item.style.background = value
      item.addEventListener('click', () => this.chooseColor(value))
    }
    this.tip = add(root, 'div', 'dem_id_tip')
  }

  /** Connects the toolbar to a show that has begun, and starts its time. */
  connect(player: SlideShowPlayer): void {
    this.player = player
    // The timer is still undefined here, so this call plays. A second call of connect() would
    // pause instead.
    this.playOrPause()
  }

  /**
   * Closing the menu also takes its click listener off the document, where it would otherwise
   * outlive the toolbar.
   */
  stop(): void {
    this.closeMenu()
    clearInterval(this.timer)
    clearTimeout(this.tipTimer)
  }

  private find(id: string): HTMLElement | null {
    return this.bar.querySelector(`#${id}`)
  }

  /**
   * Shows the number of the current slide. `index` is equal to `count` for the black screen after the last slide.
   * `first` is the number of the first slide.
   */
  slideChanged(index: number, count: number, first: number): void {
    const label = this.find('dem_id_slides')
    // With 10 slides numbered from 5, `last` is 14 and the range reads "5 .. 14". The black screen
    // has index 10, which would give 15, so the number is capped at 14.
    const last = count + first - 1
    const range = first === 1 ? String(count) : `${first} .. ${last}`
    const text = translate('Slide {0} of {1}').replace('{0}', String(Math.min(index + first, last)))
    if (label) label.textContent = text.replace('{1}', range)
  }

  private playOrPause(): void {
    const { player } = this
    const icon = this.find('dem_id_play_span')
    if (!player) return
    if (this.timer === undefined) {
      player.play()
      icon?.classList.replace('btn-play', 'btn-pause')
      this.start = platform.now()
      // The interval only refreshes the display. The time itself comes from the clock, so late
      // ticks don't add up to an error.
      this.timer = setInterval(() => this.showTime(), 1000)
      this.send({ reporter_command: 'play' })
      return
    }
    player.pause()
    icon?.classList.replace('btn-pause', 'btn-play')
    clearInterval(this.timer)
    this.timer = undefined
    // Adds the stretch that ends now. After 90 s of play, a pause and 30 s more, `elapsed` is
    // 90000 + 30000 ms, and the pause isn't counted.
    this.elapsed += platform.now() - this.start
    this.send({ reporter_command: 'pause' })
  }

  private showTime(): void {
    const time = this.find('dem_id_time')
    if (time) time.textContent = elapsedText(this.elapsed + platform.now() - this.start)
  }

  // Pointer, pens and eraser, of which only one is in use at a time

  private switchPointer(): void {
    const { player } = this
    if (!player) return
    const isOn = !player.isPointing
    this.find('dem_id_pointer')?.classList.replace(isOn ? normal : pressed, isOn ? pressed : normal)
    const [off, on] = ['btn-pointer', 'btn-pointer-active']
    this.find('dem_id_pointer_span')?.classList.replace(isOn ? off : on, isOn ? on : off)
    if (isOn) this.putAway()
    player.isPointing = isOn
    if (isOn) return
    player.showPointer(undefined)
    // With undefined, the message has no x and y, so the other window also calls
    // showPointer(undefined).
    player.partner?.pointed?.(undefined)
  }

  private get chosen(): HTMLElement | null {
    return this.menu.querySelector('[data-checked=true]')
  }

  /**
   * Moves the mark to `item`, or just removes it if there is none. The old mark goes first, so at
   * most one item has it, which `chosen` relies on.
   */
  private check(item?: HTMLElement | null): void {
    delete this.chosen?.dataset.checked
    if (item) item.dataset.checked = 'true'
  }

  /** Stops using the pen or the eraser. */
  private putAway(): void {
    this.check()
    this.player?.ink.end()
    this.setDrawButton(false)
  }

  /**
   * Choosing the tool that is already in use puts it away. Erasing all ink is a single action, so
   * it neither takes the mark nor moves it.
   */
  private chooseTool(item: HTMLElement): void {
    const tool = item.dataset.tool as Tool
    this.closeMenu()
    if (tool === 'erase-all') {
      this.player?.ink.removeAll()
      this.send({ reporter_command: 'erase_all' })
    } else if (item === this.chosen) this.putAway()
    else this.use(tool)
  }

  private use(tool: Exclude<Tool, 'erase-all'>): void {
    const { player } = this
    if (!player) return
    this.check(this.menu.querySelector<HTMLElement>(`[data-tool=${tool}]`))
    if (player.isPointing) {
      this.switchPointer()
    }
    if (tool === 'eraser') startEraser(player.drawings)
    else {
      const isPen = tool === 'pen'
      // `pen` is replaced on each choice because joinShow() reads it when a stroke is drawn, to
      // send colour, size and opacity along. The highlighter is 6 mm wide and half transparent.
      this.pen = { color: this.color, size: isPen ? 1 : 6, opacity: isPen ? 100 : 50 }
      startPen(player.drawings, inkStroke(this.pen))
    }
    this.setDrawButton(true, `btn-${tool}`)
  }

  /** Chooses a colour. If the highlighter isn't in use, the pen is chosen too. */
  private chooseColor(color: string): void {
    this.color = color
    this.closeMenu()
    this.use(this.chosen?.dataset.tool === 'highlighter' ? 'highlighter' : 'pen')
  }

  /**
   * Sets whole class names, so the icon of the tool used before can't linger. The eraser in use
   * gives "btn-eraser-active"; without a tool the plain pen returns.
   */
  private setDrawButton(isActive: boolean, icon = 'btn-pen'): void {
    const button = this.find('dem_id_draw_menu_trigger')
    const span = this.find('dem_id_draw_menu_trigger_span')
    if (button) button.className = isActive ? pressed : normal
    if (span) span.className = isActive ? `${icon}-active` : icon
  }

  private openMenu(event: MouseEvent): void {
    // Without this, the same click would bubble on to the document, reach the listener added below
    // and close the menu at once.
    event.stopPropagation()
    const { menu } = this
    const button = this.find('dem_id_draw_menu_trigger')
    if (!button || menu.style.display === 'block') {
      this.closeMenu()
      return
    }
    // The menu must be displayed before it is measured, since offsetWidth and offsetHeight are 0
    // until then.
    menu.style.display = 'block'
    const { left, top, width } = button.getBoundingClientRect()
    const menuLeft = left + (width - menu.offsetWidth) / 2
    // Centres the menu on the button but keeps it in the window. For a button at 20, 44 wide, and
    // a menu 208 wide, the centred position is 20 - 82 = -62, which becomes 0.
    menu.style.left = `${Math.max(Math.min(menuLeft, window.innerWidth - menu.offsetWidth), 0)}px`
    menu.style.top = `${top - menu.offsetHeight}px`
    document.addEventListener('click', this.closeFromOutside)
  }

  private closeMenu(): void {
    this.menu.style.display = 'none'
    document.removeEventListener('click', this.closeFromOutside)
  }

  /**
   * An arrow function in a field, so that `this` is bound and adding and removing use the same
   * function object. Clicks inside the menu are left to its items, which close it themselves.
   */
  private readonly closeFromOutside = ({ target }: MouseEvent): void => {
    if (!(target instanceof Node && this.menu.contains(target))) this.closeMenu()
  }

  private showTip(element: HTMLElement, text: string, delay = 500): void {
    const { tip } = this
    // Drops a tooltip that is still waiting, so moving quickly across the buttons shows just the
    // last one.
    clearTimeout(this.tipTimer)
    this.tipTimer = setTimeout(() => {
      // The text comes first because the width measured below depends on it. Measuring works while
      // the tooltip is unseen, as it is hidden by `visibility` and not by `display`.
      tip.textContent = text
      const { left, top, width } = element.getBoundingClientRect()
      const most = window.innerWidth - tip.offsetWidth - tipMargin
      // The left margin is applied last, so it wins if the tooltip is too wide for both.
      tip.style.left = `${Math.max(Math.min(left + (width - tip.offsetWidth) / 2, most), tipMargin)}px`
      tip.style.top = `${top - tipDistance - tip.offsetHeight}px`
      tip.classList.add('show')
    }, delay)
  }

  private hideTip(): void {
    clearTimeout(this.tipTimer)
    this.tip.classList.remove('show')
  }
}

/** Returns a time in ms as "h:mm:ss". */
function elapsedText(time: number): string {
  // 3725000 ms are 3725 s: 1 hour, 62 minutes of which `% 60` leaves 2, and 5 seconds, so
  // "1:02:05".
  const seconds = Math.floor(time / 1000)
  const two = (value: number): string => String(value % 60).padStart(2, '0')
  return `${Math.floor(seconds / 3600)}:${two(Math.floor(seconds / 60))}:${two(seconds)}`
}
