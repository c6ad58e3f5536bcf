/*
 * Checks that a message keeps tokens in device_parameter while people see labels, and that a
 * device's value passes through unconverted.
 */
import { lampRule, pushRule, rulesModel } from '../../../testing/automation';
import {
  actionParameterDisplay,
  actionParameterValue,
  insertActionTemplateVariable,
  setActionParameterValue,
} from './target-parameter';

it('writes settings into the text of a message, by their names', () => {
  const [push] = rulesModel(pushRule({ device_parameter: null })).actions;
  insertActionTemplateVariable(push, '[Hall: Motion]');
  expect([push.device_parameter, actionParameterValue(push)]).toEqual([
    '$hall___status___motion$',
    '[Hall: Motion]',
  ]);
  // There is no space at the end, so inserting adds one: 'Motion:' becomes 'Motion: [Hall:
  // Motion]' and is then stored with the token.
  setActionParameterValue(push, 'Motion:');
  insertActionTemplateVariable(push, '[Hall: Motion]');
  expect(push.device_parameter).toBe('Motion: $hall___status___motion$');
  expect(actionParameterDisplay(push)).toBe('Motion: [Hall: Motion]');
});

it('leaves the values of a device as they are', () => {
  const [lamp] = rulesModel(lampRule()).actions;
  // The same label as above, yet for a lamp it is text like any other.
  setActionParameterValue(lamp, '[Hall: Motion]');
  expect([lamp.device_parameter, actionParameterDisplay(lamp)]).toEqual(['[Hall: Motion]', '[Hall: Motion]']);
});
