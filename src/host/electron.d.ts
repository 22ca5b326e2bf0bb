/// <reference types="electron" />

declare module '#electron' {
  export = Electron.CrossProcessExports
}
