/**
 * Types a small part of the `ali-oss` package: a client made with an STS token, which uploads a
 * file in parts and can be cancelled.
 */
declare module 'ali-oss' {
  interface Options {
    region: string
    bucket: string
    accessKeyId: string
    accessKeySecret: string
    stsToken: string
    secure: boolean
  }
  interface UploadOptions {
    partSize: number
    parallel: number
    progress: (fraction: number) => void
  }
  export default class OSS {
    constructor(options: Options)
    multipartUpload(key: string, file: File, options: UploadOptions): Promise<unknown>
    cancel(): void
  }
}
