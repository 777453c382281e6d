/** Simulated users with a document on their phone, and the app around the page. */

import { randomUUID } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { FrameLocator, Locator, Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import type { SpreadsheetEditor } from '../../src/engine/cell/editor/spreadsheet-editor'
import type { PresentationEditor } from '../../src/engine/slide/editor/presentation-editor'
import type { WordEditor } from '../../src/engine/word/editor/word-editor'
import type { FrameExtension } from '../../src/web-apps/apps/common/mobile/host-extension/mirvale-ext'
import { fingersOf } from './fingers'
import { type Box, stableBox, textIsStable } from './page-test'

declare const MirvaleExt: FrameExtension

type App = Window & {
  /** Addresses of the files that the app received to save. */
  saved: string[]
  isKeyboardAway?: boolean
  isTablet?: boolean
  JS_saveAppNotify(code: number): void
}

/**
 * Simulates the app. Runs in the host page before the page's own scripts. The clipboard is kept when another document
 * opens.
 */
function installApp(): void {
  const app = Object.assign(window as unknown as App, { saved: [] as string[] })
  const answers: Record<string, (...args: string[]) => unknown> = {
    isKeyboardVisible: () => !app.isKeyboardAway,
    isTablet: () => app.isTablet ?? '',
    getClipboardData: () => sessionStorage.getItem('clip') ?? '',
    setClipboardData: (type, text, html) =>
      sessionStorage.setItem('clip', JSON.stringify({ type, txt: type === 'html' ? html : text })),
    save2App(address = '') {
      app.saved.push(address)
      setTimeout(() => app.JS_saveAppNotify(0))
      return ''
    },
  }
  const offer = (_target: object, operation: string) => answers[operation] ?? (() => '')
  Object.assign(window, { MirvaleNative: new Proxy({}, { get: offer }) })
}

/** Position on the page, in pixels. */
export type Point = readonly [x: number, y: number]

/** Time in ms for which a finger must rest to select or drag. */
const LONG_PRESS = 750

const samplesFolder = 'src/editor91/debug/samples/'

const kinds = {
  word: { payload: 'docy', filetype: 'docx', samples: 'texts/' },
  cell: { payload: 'xlsy', filetype: 'xlsx', samples: '' },
  pdf: { payload: 'pdf', filetype: 'pdf', samples: 'pdfs/' },
  slide: { payload: 'ppty', filetype: 'pptx', samples: 'talks/' },
} as const

export class EditorUser<Editor> {
  readonly page: Page
  readonly frame: FrameLocator
  private readonly documentType: keyof typeof kinds

  protected constructor(page: Page, documentType: keyof typeof kinds) {
    this.page = page
    this.frame = page.frameLocator('iframe[name=frameEditor]')
    this.documentType = documentType
  }

  /** Opens a sample by its name, or the bytes of a saved file. */
  async open(file: string | Buffer): Promise<void> {
    const { page, documentType } = this
    const { payload, filetype, samples } = kinds[documentType]
    await page.addInitScript(installApp)
    const session = await page.context().newCDPSession(page)
    // Panels open and close as usual, but in a tenth of the time.
    await session.send('Animation.enable')
    await session.send('Animation.setPlaybackRate', { playbackRate: 10 })
    const bytes = typeof file === 'string' ? readFileSync(`${samplesFolder}${samples}${file}.${payload}`) : file
    // The site serves the file. If the test answered the request itself, all other requests of the page would also pass
    // through the test, which takes as long as opening the document.
    const name = `${randomUUID()}.${payload}`
    writeFileSync(join(inject('siteDirectory'), name), bytes)
    const fileuri = new URL(name, inject('siteAddress')).href
    const parameters = new URLSearchParams({ env: 'android', documentType, filetype, fileuri })
    await page.goto(new URL(`editor91/editor_inapp.html?${parameters}`, inject('siteAddress')).href)
    await this.documentIsReady()
  }

  protected async documentIsReady(): Promise<void> {
    await this.frame.locator('#btn-edit:not(:disabled)').waitFor()
    await textIsStable(this.page)
  }

  /** Opens a panel, and then one of its tabs if `tab` is given. */
  async openPanel(panel: 'add' | 'edit' | 'settings', tab?: string): Promise<void> {
    await this.frame.locator(`#btn-${panel}`).tap()
    if (tab !== undefined) await this.frame.locator('.modal-in').getByRole('tab', { name: tab, exact: true }).tap()
  }

  /** Taps the items with these texts or labels, one after the other, in the topmost page or menu. */
  async choose(...names: string[]): Promise<void> {
    const top = this.frame.locator('.modal-in .panel-page:not([inert]), .modal-in:not(:has(.panel-page))').last()
    for (const name of names) {
      await top
        .getByText(name, { exact: true })
        .or(top.getByLabel(name, { exact: true }))
        .last()
        .tap()
    }
  }

  async closePanel(): Promise<void> {
    await this.choose('Close')
    await this.panelIsClosed()
  }

  /** Waits until the panel has closed after a choice. Until then, the content below it can move. */
  async panelIsClosed(): Promise<void> {
    await this.frame.locator('.panel-page').first().waitFor({ state: 'detached' })
  }

  /** Moves one finger through these points. */
  async drag(start: Point, end: Point, ...next: readonly Point[]): Promise<void> {
    const move = await fingersOf(this.page)
    await move([start], [end], { next: next.map(point => [point]) })
  }

  /** Lets a finger rest, and then moves it to `end` if given. */
  async hold([x, y]: Point, end?: Point): Promise<void> {
    const session = await this.page.context().newCDPSession(this.page)
    await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }] })
    // The timer runs in the page, so it ends after the editor's own timer, however busy the machine is.
    await this.frame.locator('body').evaluate((_body, time) => new Promise(done => setTimeout(done, time)), LONG_PRESS)
    if (end)
      await session.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x: end[0], y: end[1] }] })
    await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
    await session.detach()
  }

  /** Waits until the page has handled all previous taps and keys. */
  async settle(): Promise<void> {
    const frames = async () => {
      for (let count = 0; count < 2; count++) await new Promise(requestAnimationFrame)
    }
    await this.frame.locator('body').evaluate(frames)
  }

  /**
   * Runs `question` in the page, and returns its result. `question` can't use any variables from outside its own code.
   */
  async ask<Result, Argument>(
    question: (editor: Editor, argument: Argument) => Result,
    argument?: Argument,
  ): Promise<Result> {
    await this.settle()
    const text = `(${String(question)})(Common.EditorApi.get(), ${JSON.stringify(argument)})`
    return this.frame.locator('body').evaluate(text)
  }

  /** Presses a button until nothing is left to undo or redo. Returns the number of steps. */
  async pressAll(button: 'undo' | 'redo'): Promise<number> {
    await this.settle()
    // The loop runs in the page, so that each step takes no longer than the editor needs.
    return this.frame.locator(`#btn-${button}`).evaluate(async (element: HTMLButtonElement) => {
      let steps = 0
      for (; !element.disabled; steps++) {
        element.click()
        for (let frames = 0; frames < 2; frames++) await new Promise(requestAnimationFrame)
      }
      return steps
    })
  }

  /** Returns the content of the document's file as it would be saved now, but always with the same time of saving. */
  bytes(): Promise<string> {
    return this.frame.locator('body').evaluate(async () => {
      const { now } = Date
      Date.now = () => 0
      try {
        const address = await new Promise<string>(resolve => MirvaleExt.requestDownload(resolve))
        return await (await fetch(address)).text()
      } finally {
        Date.now = now
      }
    })
  }

  /** Saves as if the user was leaving, and returns the file that the app received. */
  async saveToQuit(): Promise<Buffer> {
    await this.page.evaluate('JS_saveToQuit(0)')
    const saved = await this.page.waitForFunction(() => (window as unknown as App).saved.at(-1))
    const address = await saved.jsonValue()
    return Buffer.from(address!.slice(address!.indexOf(',') + 1), 'base64')
  }
}

export class DocumentUser extends EditorUser<WordEditor> {
  constructor(page: Page) {
    super(page, 'word')
  }
}

export class PresentationUser extends EditorUser<PresentationEditor> {
  constructor(page: Page) {
    super(page, 'slide')
  }

  /**
   * Returns a position in a drawing on the current slide, after the slide has stopped moving. The second parameter is
   * relative to the drawing's width and height, from 0 to 1.
   */
  async placeOf(drawing: number, [across, down]: Point = [0.5, 0.5]): Promise<Point> {
    const view = await stableBox(this.frame.locator('#slide_touch_area'))
    const { x, y } = await this.ask(
      (editor, { drawing, across, down }) => {
        const { left, top, right, bottom } = editor.presentation.currentPage!.drawings[drawing]!.bounds
        return editor.page!.slide.toScreen({ x: left + (right - left) * across, y: top + (bottom - top) * down })
      },
      { drawing, across, down },
    )
    return [view.x + x, view.y + y]
  }

  async tapDrawing(drawing: number, position?: Point): Promise<void> {
    await this.page.touchscreen.tap(...(await this.placeOf(drawing, position)))
  }

  /** Taps the text of a drawing, and waits until the keyboard writes into it. */
  async tapText(drawing: number, position?: Point): Promise<void> {
    await this.tapDrawing(drawing, position)
    const isWritten = () =>
      this.ask(
        ({ page, drawings, presentation }, index) =>
          page!.isWriting && drawings!.activeText === presentation.currentPage!.drawings[index],
        drawing,
      )
    await expect.poll(isWritten).toBe(true)
  }

  titles(): Promise<readonly string[]> {
    return this.ask(editor => editor.zyl_getSlides().map(({ title }) => title))
  }
}

export class SheetUser extends EditorUser<SpreadsheetEditor> {
  readonly grid: Locator

  constructor(page: Page) {
    super(page, 'cell')
    this.grid = this.frame.locator('#ws-canvas-outer')
  }

  async select(cells: string): Promise<void> {
    await this.settle()
    const box = this.frame.getByLabel('Cell name')
    await box.fill(cells)
    await box.press('Enter')
  }

  /** Returns the content of the selected cell, in the form in which it is typed. */
  async content(): Promise<string> {
    await this.settle()
    return this.frame.getByLabel('Cell content').inputValue()
  }

  async contentOf(cell: string): Promise<string> {
    await this.select(cell)
    return this.content()
  }

  /** Returns the position and size of a cell, in pixels of the grid. */
  boxOf(cell: string): Promise<Box> {
    return this.ask((editor, address) => {
      const view = editor.view!.activeSheetView
      const { c1, r1 } = view.model.getRangeByAddress(address)!.rectangle
      const { x, y, width, height } = view.cellRect(c1, r1)
      return { x, y, width, height }
    }, cell)
  }

  /** Taps a point of the grid, in pixels. */
  async tap(...[x, y]: Point): Promise<void> {
    await this.grid.tap({ position: { x, y } })
  }

  /** Moves one finger between two points of the grid, in pixels. */
  async dragOnGrid(start: Point, end: Point): Promise<void> {
    const grid = await stableBox(this.grid)
    const onPage = ([x, y]: Point): Point => [grid.x + x, grid.y + y]
    await this.drag(onPage(start), onPage(end))
  }
}
