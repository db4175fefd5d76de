import type { Command } from '../ExecuteContext'
import { buildCommands, type CommandArguments, type CommandName, type CommandTable } from './buildCommands'

/** A command of the table with its arguments. Over several names it is a union that `name` narrows. */
export type NamedCommand<Name extends CommandName = CommandName> = {
  [Each in Name]: { name: Each; args: CommandArguments[Each] }
}[Name]

/** A command that is not in the table. */
export interface CustomCommand<Result> {
  getCommand: () => Command<Result>
}

export type CommandDescriptor = NamedCommand | CustomCommand<unknown>

export class CommandsManager {
  readonly commands = buildCommands()

  getCommand<Name extends CommandName>(name: Name): CommandTable[Name] | undefined {
    return Object.hasOwn(this.commands, name) ? this.commands[name] : undefined
  }

  createCommand(descriptor: CommandDescriptor): Command<unknown> {
    return 'name' in descriptor ? this.#createNamed(descriptor) : descriptor.getCommand()
  }

  #createNamed<Name extends CommandName>({ name, args }: NamedCommand<Name>): Command<unknown> {
    const factory = this.getCommand(name)
    if (!factory) throw new Error(`Unknown command: ${name}`)
    return factory(...args)
  }
}
