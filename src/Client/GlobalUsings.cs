global using Nuvra.Client.Foundation;
global using Nuvra.Engine;
