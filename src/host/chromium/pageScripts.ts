/**
 * Functions that run in the page. Each is sent there as text, so it can't use anything that is declared outside of it.
 * Page and preload script run in separate contexts of the same document and call each other by events.
 */

export interface WorldLink {
  /**
   * Prepares a value for the other context. Functions and promises become numbers, by which the other side calls them.
   */
  encode: (value: unknown) => unknown
  /**
   * A later `take` replaces the former one.
   */
  onExpose: (take: (key: string, value: unknown) => void) => void
  expose: (key: string, value: unknown) => void
}

/**
 * Links two contexts; it must run in both, with the names swapped. Calls can return a value
 * directly because `dispatchEvent` comes back only after the listeners have run: `call` posts a
 * number and arguments, the other side runs the function and posts the result, and the listener
 * here has stored that in `reply` before `post` returns.
 */
export function linkWorlds(ownName: string, otherName: string): WorldLink {
  type Message = { call?: number; args?: unknown; value?: unknown; error?: string; key?: string }
  type Anything = (...values: unknown[]) => unknown
  // The index of a function is the number that the other side knows, so entries must keep their
  // places.
  const functions: Anything[] = []
  let reply: Message = {}
  let take = (_key: string, _value: unknown) => {}

  const post = (detail: Message) => document.dispatchEvent(new CustomEvent(otherName, { detail }))
  const encode = (value: unknown): unknown => {
    if (typeof value === 'function') return { $function: functions.push(value as Anything) - 1 }
    // A promise travels as a function that takes two callbacks. `decode` on the other side makes a
    // new promise and calls this function with its own callbacks.
    if (value instanceof Promise) {
      return {
        $promise:
          functions.push((done, fail) => {
            value.then(done as Anything, (error) => (fail as Anything)(error.message))
          }) - 1,
      }
    }
    if (Array.isArray(value)) return value.map(encode)
    if (typeof value !== 'object' || value === null) return value
    // Only own enumerable properties are copied, so methods that a class defines don't arrive.
    return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, encode(item)]))
  }
  const call = (id: number, args: unknown[]) => {
    post({ call: id, args: encode(args) })
    // This is the reply to this very call: a call nested in it has read its own reply earlier.
    const { value, error } = reply
    if (error !== undefined) throw new Error(error)
    return decode(value)
  }
  const decode = (value: unknown): unknown => {
    if (typeof value !== 'object' || value === null) return value
    if (Array.isArray(value)) return value.map(decode)
    const { $function, $promise } = value as { $function?: number; $promise?: number }
    if ($function !== undefined) return (...args: unknown[]) => call($function, args)
    if ($promise !== undefined) {
      return new Promise((done, fail) => {
        call($promise, [done, (message: string) => fail(new Error(message))])
      })
    }
    return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, decode(item)]))
  }

  document.addEventListener(ownName, (event) => {
    const message = (event as CustomEvent<Message>).detail
    // A message with a key brings an exposed value, one with neither key nor call is a reply, and
    // the rest are calls to `functions`.
    if (message.key !== undefined) return take(message.key, decode(message.value))
    if (message.call === undefined) {
      reply = message
      return
    }
    // An error thrown in a listener would not reach the code that dispatched the event. So its
    // text is sent back, and `call` throws it there as a new error.
    try {
      post({ value: encode(functions[message.call]!(...(decode(message.args) as unknown[]))) })
    } catch (error) {
      post({ error: (error as Error).message })
    }
  })
  return {
    encode,
    expose: (key, value) => post({ key, value: encode(value) }),
    onExpose: (taker) => {
      take = taker
    },
  }
}

/** Runs in the page's context: sets the global variables that the preload script exposes. */
export function startPageWorld(link: WorldLink) {
  // A property defined like this is read-only, so scripts of the page can't assign another value
  // to it.
  link.onExpose((key, value) => Object.defineProperty(window, key, { value, enumerable: true }))
}

export interface PageMessage {
  /**
   * `send` and `invoke` are calls of the preload script, the other kinds report events of the
   * page. Only `invoke` has an `id`.
   */
  kind: 'send' | 'invoke' | 'focus' | 'blur' | 'resize' | 'contextmenu' | 'key' | 'unload'
  address: string
  channel: string
  values: unknown[]
  id?: number
}

/**
 * The host calls these as text through the global variable `hostWorld`, so their names must match
 * those in `WebContents`.
 */
export interface PreloadWorld {
  receive: (channel: string, values: unknown[]) => void
  settle: (id: number, value: unknown, error?: string) => void
}

/** Runs in the preload script's context: provides `require('electron')`, and reports the page's events to the host. */
export function startPreloadWorld(link: WorldLink, binding: string, hostCall: { path: string; secret: string }) {
  type Listener = (event: object, ...values: unknown[]) => void
  const listeners = new Map<string, Set<Listener>>()
  // Calls of `invoke` without an answer yet, by number. `settle` removes the entry, so an unknown
  // number or a second answer does nothing.
  const pending = new Map<number, [(value: unknown) => void, (error: Error) => void]>()
  let last = 0

  const post = (kind: string, channel = '', values: unknown[] = [], id?: number) => {
    // The binding accepts a single string. The address is read at this moment, and the host uses
    // it as the sender's address.
    const message = JSON.stringify({ kind, channel, values, id, address: location.href })
    ;(globalThis as unknown as Record<string, (text: string) => void>)[binding]!(message)
  }
  const ipcRenderer = {
    send: (channel: string, ...values: unknown[]) => post('send', channel, values),
    invoke: (channel: string, ...values: unknown[]) =>
      new Promise((done, fail) => {
        pending.set(++last, [done, fail])
        post('invoke', channel, values, last)
      }),
    sendSync: (channel: string, ...values: unknown[]) => {
      const request = new XMLHttpRequest()
      // With `false` the request is synchronous: the script stops here until the host has
      // answered.
      request.open('POST', hostCall.path, false)
      request.setRequestHeader('x-host-call', hostCall.secret)
      request.send(JSON.stringify({ channel, values, address: location.href }))
      // An empty answer means undefined, which JSON can't express.
      return request.responseText ? (JSON.parse(request.responseText) as unknown) : undefined
    },
    on: (channel: string, listener: Listener) => {
      listeners.set(channel, (listeners.get(channel) ?? new Set()).add(listener))
    },
    off: (channel: string, listener: Listener) => {
      listeners.get(channel)?.delete(listener)
    },
  }
  const world: PreloadWorld = {
    receive: (channel, values) => {
      for (const listener of listeners.get(channel) ?? []) listener({}, ...values)
    },
    settle: (id, value, error) => {
      const [done, fail] = pending.get(id) ?? []
      pending.delete(id)
      if (error === undefined) done?.(value)
      else fail?.(new Error(error))
    },
  }
  Object.assign(globalThis, { hostWorld: world })

  // Report to the host that the page is about to close, and whether it has unsaved input.
  let probing = false
  // Asks the page's own listeners by a second, artificial event. If one of them cancels it,
  // `dispatchEvent` returns false, and true is reported for unsaved input. `probing` keeps this
  // listener from reacting to its own event.
  addEventListener('beforeunload', (event) => {
    if (probing) return
    probing = true
    const agreed = dispatchEvent(new Event('beforeunload', { cancelable: true }))
    probing = false
    post('unload', '', [!agreed])
    // Cancel the real event even if nothing is unsaved: this makes Chromium open its dialog, which
    // gives the host the decision.
    event.preventDefault()
  })
  addEventListener('focus', () => post('focus'))
  addEventListener('blur', () => post('blur'))
  addEventListener('resize', () => post('resize'))
  // A document that has the focus already gets no event for it.
  if (document.hasFocus()) post('focus')
  addEventListener('keydown', (event) => {
    const { shiftKey, altKey, ctrlKey, metaKey, key } = event
    // Chromium would open its own windows for these keys: new windows, history, downloads, source code.
    if ((ctrlKey || metaKey) && /^[nthju]$/i.test(key)) event.preventDefault()
    // Only function keys are reported, with the held keys in a fixed order: F5 with Shift and Ctrl
    // gives `ctrl+shift+f5`.
    if (!/^F\d+$/.test(key)) return
    const held = [ctrlKey && 'ctrl', shiftKey && 'shift', altKey && 'alt'].filter(Boolean)
    post('key', [...held, key.toLowerCase()].join('+'))
  })
  addEventListener('contextmenu', (event) => {
    if (event.defaultPrevented) return
    // The first entry of the path is the innermost element, even in an open shadow tree, where
    // `target` would name only the host element.
    const target = event.composedPath()[0] as HTMLElement
    const image = target instanceof HTMLImageElement
    const field = target.closest('textarea, input')
    // Buttons, boxes and locked fields are inputs too, but nobody can type there.
    const isEditable = field
      ? !field.matches('[readonly], [disabled], [type=button], [type=checkbox], [type=radio], [type=submit]')
      : target.isContentEditable
    event.preventDefault()
    post('contextmenu', '', [
      {
        isEditable,
        mediaType: image ? 'image' : 'none',
        srcURL: image ? target.currentSrc : '',
        x: event.x,
        y: event.y,
      },
    ])
  })

  // Becomes the `require` of the preload script.
  return (name: string) => {
    if (name !== 'electron') throw new Error(`No module ${name} in the preload script`)
    return { ipcRenderer, contextBridge: { exposeInMainWorld: link.expose } }
  }
}

/** Asks the user for a place, and saves the file there. */
export async function saveAs(address: string, suggestedName: string) {
  type Place = { createWritable: () => Promise<WritableStream<Uint8Array>> }
  const picker = window as unknown as {
    showSaveFilePicker: (options: { suggestedName: string }) => Promise<Place>
  }
  // Ask before fetching: if the user cancels, this rejects and nothing is loaded.
  const place = await picker.showSaveFilePicker({ suggestedName })
  const { body } = await fetch(address)
  // `pipeTo` also closes the file at the end, and only then is the content stored under the chosen
  // name.
  await body!.pipeTo(await place.createWritable())
}

export interface MessageBox {
  title?: string
  message: string
  detail?: string
  buttons: string[]
  /**
   * The answer if the box is closed without a button, as by Escape.
   */
  cancelId: number
  /**
   * The button that gets the focus; if missing, -1 picks the last one.
   */
  defaultId?: number
}

/** Returns the index of the button that the user has pressed. */
export function showMessageBox({ title = '', message, detail = '', buttons, cancelId, defaultId = -1 }: MessageBox) {
  const style = new CSSStyleSheet()
  style.replaceSync(`
    dialog { border: 0; border-radius: 6px; padding: 20px 24px; min-width: 320px; font: 14px system-ui, sans-serif;
      color: #303133; box-shadow: 0 8px 32px #0004 }
    dialog::backdrop { background: #0005 }
    h1 { font-size: 16px; margin: 0 0 12px }
    p { margin: 0 0 12px }
    footer { display: flex; justify-content: flex-end; gap: 8px; margin-top: 20px }
    button { font: inherit; padding: 6px 16px; border: 1px solid #dcdfe6; border-radius: 4px; background: #fff }
    button:last-child { background: #006ebe; border-color: #006ebe; color: #fff }`)
  // The shadow tree keeps the page's style rules out of the box, and the rules above out of the
  // page.
  const host = document.createElement('host-dialog')
  const root = host.attachShadow({ mode: 'open' })
  root.adoptedStyleSheets = [style]
  const dialog = document.createElement('dialog')
  const heading = document.createElement('h1')
  // An empty text gets no paragraph. With `textContent`, markup in a text is shown as it is
  // written.
  const texts = [message, detail].filter(Boolean).map((text) => {
    return Object.assign(document.createElement('p'), { textContent: text })
  })
  const footer = document.createElement('footer')
  heading.textContent = title
  dialog.append(heading, ...texts, footer)
  root.append(dialog)
  document.documentElement.append(host)
  return new Promise<number>((resolve) => {
    buttons.forEach((label, index) => {
      const button = document.createElement('button')
      button.textContent = label
      button.onclick = () => dialog.close(String(index))
      footer.append(button)
    })
    dialog.onclose = () => {
      host.remove()
      // The return value is a string, so the first button's "0" counts as true and gives 0. Escape
      // leaves it empty, which gives `cancelId`.
      resolve(Number(dialog.returnValue || cancelId))
    }
    // `showModal` throws if the dialog isn't in the document yet.
    dialog.showModal()
    ;([...footer.children].at(defaultId) as HTMLElement).focus()
  })
}

/** Returns the index of the chosen item, or -1. The focus stays in the text field, where "paste" and "copy" need it. */
export function showMenu(labels: string[], x: number, y: number) {
  const style = new CSSStyleSheet()
  style.replaceSync(`
    div { position: fixed; inset: auto; margin: 0; padding: 4px 0; border: 1px solid #dcdfe6; border-radius: 4px;
      background: #fff; font: 13px system-ui, sans-serif; color: #303133; box-shadow: 0 4px 16px #0003 }
    button { display: block; width: 100%; border: 0; padding: 6px 24px; background: none; font: inherit; text-align: left }
    button:hover, button.current { background: #006ebe; color: #fff }`)
  const host = document.createElement('host-menu')
  // The tree must be open: `composedPath` in `onPointer` would leave out the content of a closed
  // one, and a press on an item would count as outside.
  const root = host.attachShadow({ mode: 'open' })
  root.adoptedStyleSheets = [style]
  const menu = document.createElement('div')
  // The browser doesn't close a manual popover by itself when the user clicks elsewhere, so the
  // listeners below do it.
  menu.popover = 'manual'
  menu.role = 'menu'
  root.append(menu)
  document.documentElement.append(host)
  return new Promise<number>((resolve) => {
    let current = -1
    // The listeners must be removed with the same `true` with which they were added, or they would
    // stay and go on swallowing keys.
    const end = (index: number) => {
      host.remove()
      removeEventListener('keydown', onKey, true)
      removeEventListener('pointerdown', onPointer, true)
      removeEventListener('blur', onBlur)
      resolve(index)
    }
    const items = labels.map((label, index) => {
      const item = document.createElement('button')
      item.role = 'menuitem'
      item.textContent = label
      item.onclick = () => end(index)
      return item
    })
    const onBlur = () => end(-1)
    const onPointer = (event: Event) => {
      if (!event.composedPath().includes(menu)) end(-1)
    }
    const onKey = (event: KeyboardEvent) => {
      // This listener runs in the capture phase, so while the menu is open, no key reaches the
      // text field.
      event.preventDefault()
      event.stopImmediatePropagation()
      if (event.key === 'Escape') end(-1)
      if (event.key === 'Enter' && current >= 0) end(current)
      const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
      if (!step) return
      items[current]?.classList.remove('current')
      // With three items and none chosen, down gives (-1 + 1 + 3) % 3 = 0 and up gives (0 - 1 + 3)
      // % 3 = 2. From the last item, down gives (2 + 1 + 3) % 3 = 0.
      current = (Math.max(current, step > 0 ? -1 : 0) + step + items.length) % items.length
      items[current]?.classList.add('current')
    }
    // Pressing the mouse on an item would otherwise take the focus away from the text field.
    menu.onmousedown = (event) => event.preventDefault()
    menu.append(...items)
    menu.showPopover()
    // The menu has a size only after `showPopover`. In a window 800 wide, a menu 150 wide that is
    // asked for at 780 moves to 650.
    menu.style.left = `${Math.min(x, innerWidth - menu.offsetWidth)}px`
    menu.style.top = `${Math.min(y, innerHeight - menu.offsetHeight)}px`
    addEventListener('keydown', onKey, true)
    addEventListener('pointerdown', onPointer, true)
    addEventListener('blur', onBlur)
  })
}
