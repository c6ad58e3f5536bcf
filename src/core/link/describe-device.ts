import type { DeviceInfo } from '../records/hub';

/** The first that fits counts: most browsers also name those that they descend from. */
const BROWSERS: [string, RegExp][] = [
  ['Microsoft Edge', /\bEdg(?:e|A|iOS)?\/([\d.]+)/],
  ['Opera', /\b(?:OPR|OPT|Opera)\/([\d.]+)/],
  ['Yandex Browser', /\bYaBrowser\/([\d.]+)/],
  ['Samsung Internet for Android', /\bSamsungBrowser\/([\d.]+)/],
  ['Electron', /\bElectron\/([\d.]+)/],
  ['Firefox', /\b(?:Firefox|FxiOS)\/([\d.]+)/],
  ['Chrome', /\b(?:Chrome|CriOS|Chromium|HeadlessChrome)\/([\d.]+)/],
  ['Safari', /\bVersion\/([\d.]+).*\bSafari\//],
];

const SYSTEMS: [string, RegExp][] = [
  ['iOS', /\b(?:iPhone|iPad|iPod).*? OS ([\d_]+)/],
  ['Android', /\bAndroid(?: ([\d.]+))?/],
  ['Windows', /\bWindows (NT [\d.]+)?/],
  ['macOS', /\bMac OS X ([\d_.]+)?/],
  ['Chrome OS', /\bCrOS \S+ ([\d.]+)/],
  ['Linux', /\bLinux\b()/],
];

function firstOf(table: [string, RegExp][], userAgent: string): { name?: string; version?: string } {
  for (const [name, pattern] of table) {
    const found = pattern.exec(userAgent);
    if (found) return { name, version: found[1]?.replaceAll('_', '.') || undefined };
  }
  return {};
}

function deviceOf(userAgent: string): string | undefined {
  const apple = /\b(iPhone|iPad|iPod|Macintosh)\b/.exec(userAgent)?.[1];
  // Browsers that hide the model call every phone "K".
  const android = /\bAndroid [\d.]+; (?:[a-z]{2}-[a-z]{2}; )?([^;)]+?)(?: Build\/[^;)]*)?[;)]/i.exec(
    userAgent,
  )?.[1];
  return apple ?? (android === 'K' ? undefined : android);
}

function kindOf(userAgent: string): string {
  if (/\biPad\b|\bTablet\b/.test(userAgent)) return 'tablet';
  if (/\bAndroid\b/.test(userAgent)) return /\bMobile\b/.test(userAgent) ? 'mobile' : 'tablet';
  return /\b(iPhone|iPod|Mobile)\b/.test(userAgent) ? 'mobile' : 'desktop';
}

/** What the hub is told about this browser: it shows it where the user is signed in. */
export function describeDevice(userAgent: string): DeviceInfo {
  const browser = firstOf(BROWSERS, userAgent);
  const os = firstOf(SYSTEMS, userAgent);
  return {
    browser: browser.name,
    browser_version: browser.version,
    device: deviceOf(userAgent),
    device_type: kindOf(userAgent),
    os: os.name,
    os_version: os.version,
    user_agent: userAgent,
  };
}
