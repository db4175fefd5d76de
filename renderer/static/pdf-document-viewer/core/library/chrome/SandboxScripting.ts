interface Sandbox {
  create(data: unknown): void
  dispatchEvent(event: unknown): void
  nukeSandbox(): void
}

/** Runs a document's scripts in the library's sandbox, which is loaded only for documents that have some. */
export class SandboxScripting {
  #sandbox: Promise<Sandbox> | null = null

  /** `wasmUrl` is the folder of the sandbox's engine. */
  constructor(
    private readonly sandboxBundleSrc: string,
    private readonly wasmUrl: string,
  ) {}

  async createSandbox(data: unknown) {
    this.#sandbox = import(/* @vite-ignore */ this.sandboxBundleSrc).then((bundle) =>
      bundle.QuickJSSandbox(this.wasmUrl),
    )
    const sandbox = await this.#sandbox
    sandbox.create(data)
  }

  async dispatchEventInSandbox(event: unknown) {
    const sandbox = await this.#sandbox
    // The sandbox answers by events of its own, which must not arrive inside the caller's step.
    setTimeout(() => sandbox?.dispatchEvent(event))
  }

  async destroySandbox() {
    const sandbox = await this.#sandbox
    sandbox?.nukeSandbox()
  }
}
