/*
 * Exposes the host to the page as `velmoraHost`, with every call limited to the channels listed
 * for its direction.
 */
import { contextBridge, ipcRenderer, type IpcRendererEvent } from 'electron'
import { channels, type RawBridge } from './channels'

function known(names: Set<string>, channel: string) {
  if (!names.has(channel)) throw new Error(`No such channel: ${channel}`)
  return channel
}

const bridge: RawBridge = {
  send: (channel, ...values) => ipcRenderer.send(known(channels.toHost, channel), ...values),
  // Being `async`, this turns an unknown channel into a rejected promise, whereas `send` throws at
  // once and `sendSync` returns an `error`.
  invoke: async (channel, ...values) => ipcRenderer.invoke(known(channels.requests, channel), ...values),
  sendSync: (channel, ...values) =>
    channels.sync.has(channel) ? ipcRenderer.sendSync(channel, ...values) : { error: `No such channel: ${channel}` },
  listen: (channel, callback) => {
    // Keeps Electron's event from the page; `off` needs this same function.
    const listener = (_event: IpcRendererEvent, ...values: unknown[]) => callback(...values)
    ipcRenderer.on(known(channels.toPage, channel), listener)
    return () => {
      ipcRenderer.off(channel, listener)
    }
  },
}

contextBridge.exposeInMainWorld('velmoraHost', bridge)
