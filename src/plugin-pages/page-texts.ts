/**
 * What the client says around a plugin's page. Its documents hear the Russian texts in every language, as plugin authors
 * know them; people read their own.
 */
const ENGLISH: Record<string, string | undefined> = {
  'Интерфейс плагина': 'Plugin page',
  'Ожидание подключения к серверу…': 'Waiting for the connection to the home…',
  'Загрузка интерфейса плагина…': 'Loading the plugin’s page…',
  Повторить: 'Try again',
  'Страницы плагинов открываются только в браузере': 'Pages of plugins open in the browser only',
  'Не удалось загрузить интерфейс плагина': 'The plugin’s page could not be loaded',
  'Некорректное описание интерфейса плагина': 'The plugin does not describe its page properly',
  'Некорректный интерфейс плагина': 'The plugin’s page is damaged',
  'Слишком большой интерфейс плагина': 'The plugin’s page is too large',
  'Контрольная сумма интерфейса плагина не совпадает':
    'The plugin’s page is damaged: its checksum does not match',
  'Несовместимая версия интерфейса плагина. Обновите клиент и плагин.':
    'This version cannot show the plugin’s page. Update the client and the plugin.',
  'Этот браузер не поддерживает интерфейс плагина. Обновите браузер.':
    'This browser cannot show the plugin’s page. Update the browser.',
  'Контекст дашборда изменился': 'The dashboard has changed meanwhile',
};

/**
 * English is given only for exactly "en"; with another language, or none set, the Russian text
 * comes back as it is. A text without an entry in the table stays Russian too, so people see at
 * least something. The Russian text is itself the key: "Повторить" gives "Try again" with "en" and
 * stays "Повторить" with "ru". Whoever rewords a text where it is raised must change its key here
 * as well, or English readers get Russian.
 */
export const pageText = (text: string, language: string | undefined): string =>
  (language === 'en' && ENGLISH[text]) || text;
