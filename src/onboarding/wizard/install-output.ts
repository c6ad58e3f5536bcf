/** What the installer says about the new hub. */
export interface InstallCredentials {
  identifier?: string;
  url?: string;
  email: string;
  key?: string;
}

const LINE = /^([a-zа-яё\s]+):\s*(\S.*)$/i;
/** The first one that fits a line's label decides. */
const LABELS: [keyof InstallCredentials, RegExp][] = [
  ['identifier', /идентификатор|identifier/],
  ['url', /адрес|server/],
  ['email', /почта|логин|email|login/],
  ['key', /ключ шифрования|encryption|key/],
];

export function readCredentials(output: string): InstallCredentials {
  const found: InstallCredentials = { email: 'admin' };
  for (const line of output.split('\n')) {
    const [, label, value] = LINE.exec(line.trim()) ?? [];
    const field = label && LABELS.find(([, pattern]) => pattern.test(label.toLowerCase()))?.[0];
    if (field) found[field] = value.trim();
  }
  return found;
}

/** One argument for the remote shell, whatever is in it. */
const quote = (text: string): string => `'${text.replaceAll("'", String.raw`'\''`)}'`;

/**
 * Runs the set-up script with administrator's rights, once it has been downloaded in full over a connection whose
 * certificate was checked.
 */
export function installCommand(scriptUrl: string, parameters: string, password: string): string {
  const url = parameters ? `${scriptUrl}?${parameters}` : scriptUrl;
  const script = `script=$(curl -fsSg --proto =https ${quote(url)}) && bash -c "$script"`;
  return `printf '%s\\n' ${quote(password)} | sudo -S -p '' bash -c ${quote(script)}`;
}
