import { describeDevice } from './describe-device';

const LIKE = 'AppleWebKit/537.36 (KHTML, like Gecko)';

it.each([
  [
    `Mozilla/5.0 (iPad; CPU OS 17_7 like Mac OS X) ${LIKE} CriOS/131.0 Mobile/15E148 Safari/604.1`,
    'Chrome 131.0 iPad tablet iOS 17.7',
  ],
  [
    `Mozilla/5.0 (Linux; Android 13; SM-X200 Build/TP1A; wv) ${LIKE} Version/4.0 Chrome/120.0 Safari/537.36`,
    'Chrome 120.0 SM-X200 tablet Android 13',
  ],
  [
    `Mozilla/5.0 (Linux; Android 10; K) ${LIKE} SamsungBrowser/23.0 Chrome/115.0 Mobile Safari/537.36`,
    'Samsung Internet for Android 23.0  mobile Android 10',
  ],
  [
    `Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) ${LIKE} Version/17.4 Safari/605.1.15`,
    'Safari 17.4 Macintosh desktop macOS 10.15.7',
  ],
  [
    `Mozilla/5.0 (Windows NT 10.0; Win64; x64) ${LIKE} Chrome/131.0 Safari/537.36 Edg/131.0.1`,
    'Microsoft Edge 131.0.1  desktop Windows NT 10.0',
  ],
])('%s', (userAgent, expected) => {
  const { browser, browser_version, device = '', device_type, os, os_version } = describeDevice(userAgent);
  expect([browser, browser_version, device, device_type, os, os_version].join(' ')).toBe(expected);
});
