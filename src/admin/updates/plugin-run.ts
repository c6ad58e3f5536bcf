import {
  confirmed,
  isOver,
  pendingItems,
  type Plugin,
  type PluginCatalog,
  type PluginInstallItem,
} from './plugin-plan';

/** What a hub does with its plugins after a save, and how far it is: it works on for whoever has left the page. */
export class PluginRun {
  saving = true;
  installation: PluginInstallItem[];
  installationInterrupted = false;
  /** Resolves with what the hub has then, or with nothing when it has not said how it ended. */
  readonly over: Promise<PluginCatalog | null>;
  private readonly installationNames: ReadonlyMap<string, string>;

  constructor(
    readonly hub: string | undefined,
    plugins: readonly Plugin[],
    install: (onProgress: (items: unknown[]) => void) => Promise<PluginCatalog>,
  ) {
    this.installation = pendingItems(plugins);
    this.installationNames = new Map(plugins.map(({ id, name }) => [id, name]));
    this.over = this.run(install);
  }

  get completed(): PluginInstallItem[] {
    return this.installation.filter(isOver);
  }

  get failed(): PluginInstallItem[] {
    return this.installation.filter(({ status }) => status === 'failed');
  }

  get current(): PluginInstallItem | undefined {
    return this.installation.find(({ status }) => status === 'installing');
  }

  nameOf({ id }: PluginInstallItem): string {
    return this.installationNames.get(id) ?? id;
  }

  private async run(
    install: (onProgress: (items: unknown[]) => void) => Promise<PluginCatalog>,
  ): Promise<PluginCatalog | null> {
    try {
      const reply = await install((items) => (this.installation = items as PluginInstallItem[]));
      this.installation = reply.installation ?? confirmed(this.installation, reply);
      this.installationInterrupted = !reply.installation && !this.installation.every(isOver);
      return reply;
    } catch {
      this.installationInterrupted = true;
      return null;
    } finally {
      this.saving = false;
    }
  }
}
